/** The app's account at the sign-in host. */
export interface Client {
  clientId: string
  /** The secret is only sent by this server, never by a browser. */
  clientSecret?: string
}

/** The fields of the app's form that are copied into the new one. */
const fields = ['isApp', 'type', 'username', 'password', 'refresh_token']
const grants = ['password', 'refresh_token']

/**
 * Builds a new form for a sign-in, with the secret. The app's own form isn't extended, since the sign-in host might read
 * it differently from this server. Returns nothing for other grants.
 */
export function signInForm(text: string, { clientId, clientSecret }: Client) {
  const appForm = new URLSearchParams(text)
  const grant = appForm.get('grant_type')
  if (!grant || !grants.includes(grant)) return undefined
  const form = new URLSearchParams({ client_id: clientId, grant_type: grant })
  if (clientSecret) form.set('client_secret', clientSecret)
  for (const name of fields) if (appForm.has(name)) form.set(name, appForm.get(name)!)
  return form
}

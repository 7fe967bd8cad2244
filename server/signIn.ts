/** The app's account at the sign-in host. */
export interface Client {
  clientId: string
  /** No browser ever sees it. */
  clientSecret?: string
}

/** All that a user's sign-in says, beside what this server knows itself. */
const fields = ['isApp', 'type', 'username', 'password', 'refresh_token']
const grants = ['password', 'refresh_token']

/**
 * The form of a user's sign-in, written anew: the secret vouches for the app, so it goes with nothing that the sign-in
 * host could read in another way than this server does. Nothing for what isn't a sign-in.
 */
export function signInForm(text: string, { clientId, clientSecret }: Client) {
  const sent = new URLSearchParams(text)
  const grant = sent.get('grant_type')
  if (!grant || !grants.includes(grant)) return undefined
  const form = new URLSearchParams({ client_id: clientId, grant_type: grant })
  if (clientSecret) form.set('client_secret', clientSecret)
  for (const name of fields) if (sent.has(name)) form.set(name, sent.get(name)!)
  return form
}

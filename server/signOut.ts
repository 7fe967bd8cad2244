import type { Client } from './signIn'

/** The path by which a sign-in host revokes tokens, if it publishes one (OpenID Connect discovery). */
async function askHost(host: string) {
  const reply = await fetch(`${host}/.well-known/openid-configuration`, {
    redirect: 'manual',
    signal: AbortSignal.timeout(10_000),
  })
  if (reply.status === 404) return undefined
  if (reply.status !== 200) throw new Error(`${host} doesn't say how users sign out: ${reply.status}`)
  const { revocation_endpoint: address } = (await reply.json()) as { revocation_endpoint?: string }
  return address && URL.canParse(address) && new URL(address).origin === host ? new URL(address).pathname : undefined
}

/** Requests the path from each host once, and again if that request failed. */
export function signOutPaths() {
  const pathsByHost = new Map<string, Promise<string | undefined>>()
  return (host: string) => {
    const path = pathsByHost.get(host) ?? askHost(host)
    pathsByHost.set(host, path)
    return path.catch(() => void pathsByHost.delete(host))
  }
}

/** Builds a new form that revokes a token, as for a sign-in. */
export function signOutForm(text: string, { clientId, clientSecret }: Client) {
  const appForm = new URLSearchParams(text)
  const form = new URLSearchParams({ client_id: clientId })
  if (clientSecret) form.set('client_secret', clientSecret)
  for (const name of ['token', 'token_type_hint']) if (appForm.has(name)) form.set(name, appForm.get(name)!)
  return form
}

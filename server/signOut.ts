import type { Client } from './signIn'

/** Where a sign-in host ends tokens, if it says so of itself (OpenID Connect discovery). */
async function askHost(host: string) {
  const reply = await fetch(`${host}/.well-known/openid-configuration`, {
    redirect: 'manual',
    signal: AbortSignal.timeout(10_000),
  })
  const { revocation_endpoint: address } = reply.ok ? ((await reply.json()) as { revocation_endpoint?: string }) : {}
  return address && URL.canParse(address) && new URL(address).origin === host ? new URL(address).pathname : undefined
}

/** The same, asked once for each host; one that doesn't answer is asked again. */
export function signOutPaths() {
  const known = new Map<string, Promise<string | undefined>>()
  return (host: string) => {
    const path = known.get(host) ?? askHost(host)
    known.set(host, path)
    return path.catch(() => void known.delete(host))
  }
}

/** The form that ends a token, written anew as a sign-in's is. */
export function signOutForm(text: string, { clientId, clientSecret }: Client) {
  const sent = new URLSearchParams(text)
  const form = new URLSearchParams({ client_id: clientId })
  if (clientSecret) form.set('client_secret', clientSecret)
  for (const name of ['token', 'token_type_hint']) if (sent.has(name)) form.set(name, sent.get(name)!)
  return form
}

import type { createServer } from '../app'

export type Ask = ((path: string, body?: object, method?: string) => Promise<any>) & { token: string } // eslint-disable-line @typescript-eslint/no-explicit-any -- answers are read field by field

/** Whoever was signed in to: `server/unreadFields.ts` has a last look at them. */
export const servers = new Set<ReturnType<typeof createServer>>()

/** Somebody who is signed in and asks a service: "scm:ScmPoManager/Get". What it refuses comes back as its words. */
export async function signIn(server: ReturnType<typeof createServer>, code: string): Promise<Ask> {
  const { app } = server
  servers.add(server)
  const form = new URLSearchParams({ grant_type: 'password', username: `${code}@demo.com`, password: 'demo1234' })
  const { access_token } = await (await app.request('/connect/token', { method: 'POST', body: form })).json()
  const ask = async (path: string, body: object = {}, method = 'POST') => {
    const [prefix, call] = path.split(':')
    const query = method === 'GET' ? `?${new URLSearchParams(body as Record<string, string>)}` : ''
    const reply = await app.request(`/${prefix}/api/services/app/${call}${query}`, {
      method,
      headers: { Authorization: `Bearer ${access_token}`, 'Content-Type': 'application/json' },
      ...(!query && { body: JSON.stringify(body) }),
    })
    const { result, error, ...plain } = await reply.json()
    return error ? { refused: error.message } : (result ?? plain)
  }
  return Object.assign(ask, { token: access_token })
}

import type { createServer } from '../app'
import { callOf } from './unread'
import { verbOf } from './verbs'

export type Ask = ((path: string, body?: object) => Promise<any>) & { token: string } // eslint-disable-line @typescript-eslint/no-explicit-any -- answers are read field by field

/** All sandboxes that tests have signed in to: `server/unreadFields.ts` checks them at the end. */
export const servers = new Set<ReturnType<typeof createServer>>()

/** The address and the rest of a request, as the app makes it: "scm:ScmPoManager/Get". */
export function requestFor(path: string, body: object, headers: Record<string, string>): [string, RequestInit] {
  const [prefix, call] = path.split(':')
  const method = verbOf(callOf(call.split('?')[0])) ?? 'POST'
  const isInAddress = method === 'GET' || method === 'DELETE'
  const query = isInAddress ? `?${new URLSearchParams(body as Record<string, string>)}` : ''
  const json = { 'Content-Type': 'application/json', ...headers }
  return [
    `/${prefix}/api/services/app/${call}${query}`,
    { method, headers: json, ...(!query && { body: JSON.stringify(body) }) },
  ]
}

/** A signed-in user who calls services. A refusal is returned as its text. */
export async function signIn(server: ReturnType<typeof createServer>, code: string): Promise<Ask> {
  const { app } = server
  servers.add(server)
  const form = new URLSearchParams({ grant_type: 'password', username: `${code}@demo.com`, password: 'demo1234' })
  const { access_token } = await (await app.request('/connect/token', { method: 'POST', body: form })).json()
  const ask = async (path: string, body: object = {}) => {
    const reply = await app.request(...requestFor(path, body, { Authorization: `Bearer ${access_token}` }))
    const { result, error, ...plain } = await reply.json()
    return error ? { refused: error.message } : (result ?? plain)
  }
  return Object.assign(ask, { token: access_token })
}

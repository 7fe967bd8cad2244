import { send } from '@/platform'
import { kept } from '@/store'
import { isSafeHost, mayReceiveToken, reachable } from './hosts'
import { clockFault } from './clockFault'
import { ServerError } from './errors'
import { settings, waitForSettings } from './settings'

export interface Grant {
  access_token: string
  refresh_token?: string
  /** Seconds. */
  expires_in: number
}

export interface Credentials {
  username: string
  /** Encrypted for the sign-in host, or the code from a text message. */
  password?: string
  refresh_token?: string
  /** 3: by text message. */
  type?: 3
}

export const noAnswer = (details?: unknown) =>
  new ServerError(clockFault() ?? '登录服务器没有应答，请稍后重试', details, 'unknown')

/** Gets a token from the tenant's sign-in host. The app's own server adds the client secret on the way. */
export async function requestToken(
  { username, password, refresh_token, type }: Credentials,
  environment = kept.apiUrl.get(),
): Promise<Grant> {
  await waitForSettings()
  const loginIP = environment?.loginIP
  if (!isSafeHost(loginIP)) throw new ServerError('集团登录地址不安全，已停止登录')
  const form = new URLSearchParams({
    client_id: settings.clientId,
    grant_type: refresh_token ? 'refresh_token' : 'password',
    isApp: 'true',
    type: type ? String(type) : '',
    username,
  })
  if (password !== undefined) form.set('password', password)
  if (refresh_token) form.set('refresh_token', refresh_token)
  const reply = await send({ method: 'POST', url: reachable(`${loginIP}/connect/token`), body: form, timeout: 30_000 })
  const body = (reply.data || {}) as Partial<Grant> & { error?: unknown; error_description?: string }
  // A gateway in front of the host may write its errors in the same form, but with other statuses.
  const refused = [200, 400, 401].includes(reply.status) && typeof body.error === 'string'
  if (refused) throw new ServerError(body.error_description || (body.error as string))
  if (!body.access_token) throw noAnswer(reply.data)
  return body as Grant
}

/**
 * Revokes a user's tokens at the sign-in host, if it supports that (OpenID Connect discovery). The caller doesn't wait
 * for this. If it fails, the tokens expire by themselves.
 */
export async function endTokens(tokens: Record<'refresh_token' | 'access_token', string | undefined>) {
  const environment = kept.apiUrl.get()
  const loginIP = environment?.loginIP
  if (!isSafeHost(loginIP)) return
  const about = await send({
    method: 'GET',
    url: reachable(`${loginIP}/.well-known/openid-configuration`),
    timeout: 10_000,
  })
  const address = (about.data as { revocation_endpoint?: string } | undefined)?.revocation_endpoint
  if (!address || !mayReceiveToken(address, environment)) return
  for (const [token_type_hint, token] of Object.entries(tokens)) {
    if (!token) continue
    const body = new URLSearchParams({ client_id: settings.clientId, token, token_type_hint })
    await send({ method: 'POST', url: reachable(address), body, timeout: 10_000 })
  }
}

const bytesOf = (hex: string) => Uint8Array.from(hex.match(/../g) ?? [], (pair) => parseInt(pair, 16))

/**
 * Encrypts a password as the sign-in host expects it: AES-256-GCM, as base64 of the nonce, the ciphertext and its tag.
 * Installations whose host takes plain passwords have no key.
 */
export async function aesEncrypt(text: string) {
  if (!settings.passwordKey) return text
  const { gcm } = await import('@noble/ciphers/aes.js')
  const nonce = crypto.getRandomValues(new Uint8Array(12))
  const sealed = gcm(bytesOf(settings.passwordKey), nonce).encrypt(new TextEncoder().encode(text))
  return btoa(String.fromCharCode(...nonce, ...sealed))
}

import { createDecipheriv, randomUUID } from 'node:crypto'
import type { Context } from 'hono'
import { wordsFor } from './inEnglish'
import type { World } from './world'
import type { Account } from './world/people'

/** What the token endpoint requires of an app. */
export interface SignInRules {
  /** If set, the token endpoint requires it, as a real one does. */
  clientSecret?: string
  /** The key with which passwords are encrypted. */
  passwordKey?: string
}

interface Issued {
  user: Account
  expires: number
}

/** Tokens that expire, and refresh tokens that can be used once. */
export class Tokens {
  private access = new Map<string, Issued>()
  private refresh = new Map<string, Account>()

  constructor(public seconds: number) {}

  issue(user: Account) {
    const access_token = randomUUID()
    const refresh_token = randomUUID()
    this.access.set(access_token, { user, expires: Date.now() + this.seconds * 1000 })
    this.refresh.set(refresh_token, user)
    return { access_token, refresh_token, expires_in: this.seconds, token_type: 'Bearer' }
  }

  userOf(authorization: string | undefined) {
    const issued = this.access.get(authorization?.replace(/^Bearer /, '') ?? '')
    return issued && issued.expires > Date.now() && issued.user.status ? issued.user : undefined
  }

  takeRefresh(token: string) {
    const user = this.refresh.get(token)
    this.refresh.delete(token)
    return user
  }

  end(token: string) {
    this.access.delete(token)
    this.refresh.delete(token)
  }

  /** Users stay signed in when the sandbox is created again. */
  takeOver(oldTokens: Tokens, accounts: Account[]) {
    for (const account of accounts) {
      const isOwn = ({ login }: Account) => login === account.login
      for (const [token, { user, expires }] of oldTokens.access)
        if (isOwn(user)) {
          account.language = user.language
          this.access.set(token, { user: account, expires })
        }
      for (const [token, user] of oldTokens.refresh) if (isOwn(user)) this.refresh.set(token, account)
    }
  }

  /** Ends every token at once, as a restart of the back end would. */
  expireAll() {
    this.access.clear()
  }
}

/** Decrypts a password that the app has sent. */
export function opened(password: string, key: string | undefined) {
  if (!key) return password
  try {
    const bytes = Buffer.from(password, 'base64')
    const cipher = createDecipheriv('aes-256-gcm', Buffer.from(key, 'hex'), bytes.subarray(0, 12))
    cipher.setAuthTag(bytes.subarray(-16))
    return cipher.update(bytes.subarray(12, -16)).toString('utf8') + cipher.final('utf8')
  } catch {
    return ''
  }
}

const disabled = '用户已停用，请联系管理员'

export function tokenEndpoint(world: World, tokens: Tokens, options: SignInRules) {
  return async (context: Context) => {
    const form = (await context.req.parseBody()) as Record<string, string>
    const refused = (text: string) =>
      context.json({ error: 'invalid_grant', error_description: wordsFor(context)(text) }, 400)
    if (options.clientSecret && form.client_secret !== options.clientSecret) return refused('客户端未授权')
    if (form.grant_type === 'refresh_token') {
      const user = tokens.takeRefresh(form.refresh_token)
      return user?.status ? context.json(tokens.issue(user)) : refused(user ? disabled : '登录已过期，请重新登录')
    }
    if (form.type === '3') {
      const [phone] = form.username.split('@')
      const user = world.accounts.find((account) => account.phoneNumber === phone)
      if (!user || !world.takeCode(phone, form.password)) return refused('验证码错误')
      return user.status ? context.json(tokens.issue(user)) : refused(disabled)
    }
    const user = world.accounts.find((account) => account.login === form.username.toLowerCase())
    if (!user || opened(form.password, options.passwordKey) !== user.password) return refused('用户名或密码错误')
    return user.status ? context.json(tokens.issue(user)) : refused(disabled)
  }
}

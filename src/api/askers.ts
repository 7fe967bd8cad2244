import { kept, type Environment } from '@/store'
import { config } from './environment'
import { mayReceiveGuide, mayReceiveToken } from './hosts'
import type { Grant } from './token'

/** A sign-in under way. Its tenant and token serve only the requests that name it, and are kept nowhere. */
export interface SignIn {
  environment?: Environment
  grant?: Grant
}

export interface AskedBy {
  /** Sent for a sign-in under way, and not for the user whose work may be open. */
  signIn?: SignIn
  /** In whose name it goes out. Without it the user asks, and a user who is a shopping guide as both. */
  as?: 'user' | 'guide' | 'cashier' | 'nobody'
  /** Some of the chain's services want the token without "Bearer". */
  bareToken?: boolean
}

type Headers = Record<string, string>

/** A token that may run out while a request is on its way. */
export interface Token {
  /** As it was sent. */
  in: (headers: Headers) => string | undefined
  /** Sees to it that there is another one; `isSame` tells whether the sent one is still the last. */
  renew: (isSame: () => boolean) => Promise<unknown>
}

/** Who asks: which tokens go out, and what may be done when the back end no longer takes one. */
interface Asker {
  tokens: (address: string, options: AskedBy) => Headers
  /** Waits until the token is fresh. */
  ready?: () => Promise<unknown> | undefined
  renewable?: (address: string) => Token[]
  /** Its service wants none of the app's own headers. */
  isPlain?: boolean
}

let signInNeeded = () => {}
let tokenReady: () => Promise<unknown> | undefined = () => undefined
let renewGuide: () => Promise<boolean> = async () => false

/** The session keeps the user's token fresh, and hears when the back end no longer takes it. */
export function connectSession(session: { signInNeeded: typeof signInNeeded; tokenReady: typeof tokenReady }) {
  ;({ signInNeeded, tokenReady } = session)
}

/** The guide's room renews the guide's token once it has run out; false when it could not. */
export const connectGuide = (renew: typeof renewGuide) => void (renewGuide = renew)

const usersToken: Token = { in: ({ Authorization }) => Authorization, renew: async () => tokenReady() }
const guidesToken: Token = {
  in: ({ miniauthorization, Authorization }) => miniauthorization ?? Authorization,
  // Another request may have renewed it already.
  renew: async (isSame) => isSame() && renewGuide(),
}

const carrying = (token: string | false | undefined): Headers =>
  token === undefined || token === false ? {} : { Authorization: token }

function userToken(address: string, { bareToken }: AskedBy) {
  const token = mayReceiveToken(address) && kept.aliToken.get()
  return carrying(token ? (bareToken ? token.replace(/^Bearer /, '') : token) : undefined)
}
const user: Asker = { tokens: userToken, ready: () => tokenReady(), renewable: () => [usersToken] }

/** What the guide's own service refuses is about the guide's token, and not about the sign-in to the ERP. */
const isGuides = (address: string) => !!kept.Authorization.get() && address.startsWith(`${config().base.wx}/`)

const userAndGuide: Asker = {
  tokens(address, options) {
    const guide = mayReceiveToken(address) && (kept.newminiauthorization.get() || kept.Authorization.get())
    return { ...userToken(address, options), ...(guide && { miniauthorization: guide }) }
  },
  ready: user.ready,
  renewable: (address) => (isGuides(address) ? [usersToken, guidesToken] : [usersToken]),
}

const signingIn: Asker = {
  tokens: (address, { signIn }) =>
    carrying(signIn?.grant && mayReceiveToken(address, signIn.environment) && `Bearer ${signIn.grant.access_token}`),
}

const others: Record<NonNullable<AskedBy['as']>, Asker> = {
  user,
  guide: {
    tokens: (address) => carrying(mayReceiveGuide(address) && (kept.Authorization.get() ?? '')),
    renewable: () => [guidesToken],
    isPlain: true,
  },
  cashier: {
    tokens: (address) => carrying(mayReceiveToken(address) && (kept.CrmWxToken.get() ?? '')),
    isPlain: true,
  },
  nobody: { tokens: () => ({}), isPlain: true },
}

export function askerOf({ signIn, as }: AskedBy) {
  if (signIn && (!as || as === 'user')) return signingIn
  return as ? others[as] : userAndGuide
}

/** Asks the user to sign in again, unless a newer token has come since: a late answer says nothing of that one. */
export function refused(address: string, headers: Headers, { as, signIn, bareToken }: AskedBy) {
  const isGuide = as === 'guide' || (!as && !signIn && isGuides(address))
  const sent = isGuide ? undefined : bareToken ? `Bearer ${headers.Authorization}` : headers.Authorization
  setTimeout(() => kept.aliToken.get() === sent && signInNeeded(), 500)
}

import { storage } from '@/platform'
import { kept, type Environment } from '@/store'
import { config } from './environment'
import { mayReceiveGuideToken, mayReceiveToken } from './hosts'
import type { Grant } from './token'

/** The signed-in user, whom another window may change at any time. */
export const currentUserKey = () => `${storage.owner()}/${kept.userId.get()}`

/** A sign-in that isn't complete yet. Its tenant and token are used only for the requests that pass it, and never stored. */
export interface SignIn {
  environment?: Environment
  grant?: Grant
}

export interface AskedBy {
  /** Sends the request for this sign-in, and not for the signed-in user. */
  signIn?: SignIn
  /**
   * The user whose token is sent. By default the signed-in one, and the guide's token too when the user is a shopping guide.
   */
  as?: 'user' | 'guide' | 'cashier' | 'nobody'
  /** Some of the chain's services want the token without "Bearer". */
  bareToken?: boolean
}

type Headers = Record<string, string>

/** A token that may expire while a request is on its way. */
export interface Token {
  /** The token in the headers that were sent. */
  in: (headers: Headers) => string | undefined
  /** Gets a new token; `isSame` tells whether the sent one is still the latest. */
  renew: (isSame: () => boolean) => Promise<unknown>
}

/** The sender of a request: which tokens go out, and how they are renewed when the back end refuses one. */
interface Asker {
  tokens: (address: string, options: AskedBy) => Headers
  /** Resolves once the token is valid. */
  ready?: () => Promise<unknown> | undefined
  renewable?: (address: string) => Token[]
  /** The service gets none of the app's own headers. */
  isPlain?: boolean
}

let signInNeeded = () => {}
let tokenReady: (wasRefused?: boolean) => Promise<unknown> | undefined = () => undefined
let renewGuide: () => Promise<boolean> = async () => false

/** Lets the session refresh the user's token, and ask for a new sign-in when the back end refuses it. */
export function connectSession(session: { signInNeeded: typeof signInNeeded; tokenReady: typeof tokenReady }) {
  ;({ signInNeeded, tokenReady } = session)
}

/** Lets `src/guider` renew the guide's token once it has expired; false when that failed. */
export const connectGuide = (renew: typeof renewGuide) => void (renewGuide = renew)

const usersToken: Token = {
  in: ({ Authorization }) => Authorization,
  renew: async (isSame) => isSame() && tokenReady(true),
}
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

/** When the guide service refuses a request, the guide's token has expired, not the sign-in to the ERP. */
const isGuides = (address: string) => !!kept.Authorization.get() && address.startsWith(`${config().base.wx}/`)

const userAndGuide: Asker = {
  tokens(address, options) {
    const guide = mayReceiveToken(address) && (kept.newminiauthorization.get() || kept.Authorization.get())
    return { ...userToken(address, options), ...(guide && { miniauthorization: guide }) }
  },
  ready: user.ready,
  // A refusal by the guide service is no reason to renew the user's token, unless that has run out.
  renewable: (address) =>
    isGuides(address) ? [{ ...usersToken, renew: async () => tokenReady() }, guidesToken] : [usersToken],
}

const signingIn: Asker = {
  tokens: (address, { signIn }) =>
    carrying(signIn?.grant && mayReceiveToken(address, signIn.environment) && `Bearer ${signIn.grant.access_token}`),
}

const askersByName: Record<NonNullable<AskedBy['as']>, Asker> = {
  user,
  guide: {
    tokens: (address) => carrying(mayReceiveGuideToken(address) && (kept.Authorization.get() ?? '')),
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
  return as ? askersByName[as] : userAndGuide
}

/** Asks the user to sign in again, unless there is a newer token by now: the refusal was about the old one. */
export function refused(address: string, headers: Headers, { as, signIn, bareToken }: AskedBy) {
  const isGuide = as === 'guide' || (!as && !signIn && isGuides(address))
  const sent = isGuide ? undefined : bareToken ? `Bearer ${headers.Authorization}` : headers.Authorization
  setTimeout(() => kept.aliToken.get() === sent && signInNeeded(), 500)
}

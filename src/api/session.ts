import { shallowRef } from 'vue'
import { askBrowserToKeep, device, dialogs, events, pages, pageStack, storage, stored } from '@/platform'
import { currentShop, type Environment, forgetUser, kept, state, type UserInfo } from '@/store'
import { GetDateTime, serverTime, setUserTimeZone } from '@/common'
import { askAdmission, isRemembered } from './admission'
import { call } from './call'
import { connectSession } from './askers'
import type { ServerError } from './errors'
import { config } from './environment'
import { restoreGroup, switchToGroup } from './groups'
import { GET_LANGUAGE_BY_URL, getSystemLanguages, initialLanguage, sendLanguage } from './languages'
import { recordClientId } from './pushClient'
import { showError } from './showError'
import { endTokens, noAnswer, requestToken, type Grant } from './token'

export const signInPage = '/pages/login/login'

/** A sign-in that has got its token. Nothing is stored before it is complete, so cancelling it leaves no trace. */
export interface Entry {
  username: string
  groupCode: string | undefined
  environment: Environment
  grant: Grant
}

/** The user whose work is open in this window: another window may have signed in somebody else meanwhile. */
const workOf = stored<string>('workOf', { in: 'session', until: 'removed' })
const nameOf = (record?: UserInfo) => `${record?.groupId}/${record?.userId}`

const user = shallowRef(kept.token.get() ? kept.USER_INFO.get() : undefined)
/** Whether somebody has signed in or continued in this window; another window's token isn't enough. */
const active = shallowRef(false)
/** Without a network work goes on, and the app shows that it is offline. */
const offline = shallowRef(!device.online)
const minute = 60_000
let clock: ReturnType<typeof setInterval> | undefined

function keepToken(grant: Grant, refresh: boolean) {
  const aliToken = `Bearer ${grant.access_token}`
  kept.token.set(grant.access_token)
  kept.aliToken.set(aliToken)
  if (grant.refresh_token) kept.Token_FRESH_FLAG.set(grant.refresh_token)
  kept.TOKEN_FRESHTIME.set(Date.now() + grant.expires_in * 1000)
  kept.USER_LOGOUT.set(false)
  events.emit('TOKEN_UPDATED', { token: grant.access_token, aliToken, refresh })
}

const secondsLeft = () => ((kept.TOKEN_FRESHTIME.get() ?? 0) - Date.now()) / 1000

/** A refresh token can be used once, so only one request at a time may use it, among all windows and within this one. */
let lastAsked: Promise<unknown> = Promise.resolve()
function oneByOne<T>(ask: () => Promise<T>): Promise<T> {
  if (navigator.locks) return navigator.locks.request('token', ask)
  // Over http there are no browser locks: at least the requests of this window wait for each other.
  const answer = lastAsked.then(ask, ask)
  lastAsked = answer
  return answer
}

/** A new grant for the remembered user; undefined without a refresh token. The next refresh token is stored at once. */
async function renewed(): Promise<Grant | undefined> {
  const refresh_token = kept.Token_FRESH_FLAG.get()
  const username = kept.userTokenInfo.get()?.username
  if (!refresh_token || !username) return undefined
  const grant = await requestToken({ username, refresh_token }).catch((error: ServerError) => {
    // A refused refresh token is of no further use.
    if (error.outcome === 'refused' && kept.Token_FRESH_FLAG.get() === refresh_token) kept.Token_FRESH_FLAG.remove()
    throw error
  })
  // The user has signed out, or somebody else has signed in: the grant is no longer needed.
  if (kept.Token_FRESH_FLAG.get() !== refresh_token) return undefined
  if (grant.refresh_token) kept.Token_FRESH_FLAG.set(grant.refresh_token)
  return grant
}

/**
 * Gets a new token for the same user. Resolves to false without a refresh token; throws when the sign-in host refuses or
 * doesn't answer. One window sends the request, and the others find its token.
 */
async function refresh(): Promise<boolean> {
  const before = kept.token.get()
  return oneByOne(async () => {
    if (kept.token.get() !== before) return true
    const grant = await renewed()
    if (grant) keepToken(grant, true)
    return !!grant
  })
}

async function renewToken() {
  try {
    await refresh()
  } catch (error) {
    // Without an answer the user stays signed in and the next tick tries again; only a refusal ends the sign-in, and says why.
    if ((error as ServerError).outcome !== 'refused') return
    // Shown after the messages of the refused requests.
    void signInNeeded().then(() => showError(error))
  }
}

let renewing: Promise<void> | undefined
async function renewOnce() {
  if (kept.token.get()) await (renewing ??= renewToken().finally(() => (renewing = undefined)))
}

async function checkToken() {
  if (secondsLeft() <= 5 * 60) await renewOnce()
}

/**
 * The token that has replaced a refused one. When the back end refuses this one too, the token isn't the reason:
 * another would change nothing, and a request that is repeated with each new token would never end.
 */
let replacement: string | undefined
async function replaceToken() {
  const refusedOne = kept.token.get()
  await renewOnce()
  if (kept.token.get() !== refusedOne) replacement = kept.token.get()
}

/**
 * After a device wakes up its token may have expired: requests wait up to three seconds for a new one. They wait longer once the
 * back end has refused theirs, also when it should still be valid: the device's clock may be wrong.
 */
function tokenReady(wasRefused = false) {
  const hasRunOut = !!kept.TOKEN_FRESHTIME.get() && secondsLeft() <= 0
  const isNeeded = hasRunOut || (wasRefused && kept.token.get() !== replacement)
  if (!isNeeded || !active.value || offline.value) return undefined
  const [renewed, patience] = wasRefused ? [replaceToken(), 10_000] : [renewOnce(), 3000]
  return Promise.race([renewed, new Promise((resolve) => setTimeout(resolve, patience))])
}

/** Opens the sign-in page above the open pages, which are still there when the same user signs in again. */
async function signInNeeded() {
  // The privacy policy may be open above the sign-in page.
  if (pages.root.pages.some(({ route }) => route === signInPage.slice(1))) return
  await pages.root.open(signInPage)
}

/** Remembered users can start before the back end has confirmed that they are still allowed in. */
let isUnconfirmed = false

async function confirmUser() {
  const userBefore = user.value
  if (!isUnconfirmed || !userBefore) return
  isUnconfirmed = false
  try {
    const { record, shopCheck } = await askAdmission({ quiet: true })
    if (!active.value || !sameUser(userBefore, user.value)) return
    if (!shopCheck) {
      keepUser(record)
      return rememberUser()
    }
  } catch (error) {
    if (!active.value || !sameUser(userBefore, user.value)) return
    // Without an answer the next tick tries again.
    if ((error as ServerError).outcome !== 'refused') return void (isUnconfirmed = true)
  }
  // Open pages stay, but without a token nothing can be requested until the user signs in again.
  kept.token.remove()
  kept.aliToken.remove()
  void signInNeeded()
}

const lookAfterSession = () => checkToken().then(confirmUser)

/** Starts the background work of a signed-in user, and ends any from before. */
function startServices({ hasSignedIn = false } = {}) {
  active.value = true
  workOf.set(nameOf(user.value))
  clearInterval(clock)
  clock = setInterval(lookAfterSession, minute)
  void lookAfterSession()
  void recordClientId()
  // An open sale is stored here, too, with its payments.
  void askBrowserToKeep()
  const languages = getSystemLanguages({ quiet: true })
  if (hasSignedIn) languages.then(sendLanguage).catch(() => {})
  void languages
    .catch(() => {})
    .then(() => GET_LANGUAGE_BY_URL('HomePageAPP'))
    .catch(() => {})
}

const sameUser = (one?: UserInfo, other?: UserInfo) => one?.userId === other?.userId && one?.groupId === other?.groupId

function keepUser(record: UserInfo) {
  kept.USER_INFO.set(record)
  kept.ouId.set(record.ouId)
  kept.ouName.set(record.ouName)
  kept.userId.set(record.userId)
  kept.userName.set(record.userName)
  kept.platformType.set(record.platformType)
  const scopes = record.applyScopeIds ?? []
  kept.onlyRoomService.set(scopes.includes(10) && !scopes.includes(7) && !scopes.includes(8))
  user.value = record
  void import('./deviceZone').then(
    ({ tellZone }) => tellZone(record.timeZoneId),
    () => {},
  )
}

/** Restarts the period for which the device remembers its user. */
function rememberUser() {
  const username = kept.userTokenInfo.get()?.username
  if (kept.ssh.get() && username) kept.sshInfo.set({ username, valid: session.today() })
  else kept.sshInfo.remove()
}

/** After a reload the window restores its pages. */
const isReloaded = () => !!pageStack.get()

export const session = {
  user,
  offline,
  signedIn: active,

  /** Today's date in the format in which the remembered sign-in is stored. */
  today: () => GetDateTime(serverTime(), 'date'),

  /** Completes a sign-in. Returns whether the same user was signed in before. */
  begin({ username, groupCode, environment, grant }: Entry, record: UserInfo, remember: boolean) {
    const isSameUser = sameUser(kept.USER_INFO.get(), record)
    if (!isSameUser) {
      storage.endSignIn()
      forgetUser()
    }
    switchToGroup(record.groupId, groupCode)
    config(environment)
    kept.groupCodeInfo.set(groupCode)
    kept.userCode.set(username)
    kept.userTokenInfo.set({ username })
    kept.ssh.set(remember)
    rememberUser()
    keepUser(record)
    isUnconfirmed = false
    keepToken(grant, false)
    startServices({ hasSignedIn: true })
    return isSameUser
  },

  /** Whether the device signs its last user in automatically. */
  isRemembered: () => !!kept.ssh.get() && isRemembered(kept.sshInfo.get()?.valid, session.today()),

  /** Whether a window may continue with the last user: after a reload, or when the device remembers the user. */
  canGoOn: () =>
    !!user.value && !!kept.token.get() && !kept.USER_LOGOUT.get() && (isReloaded() || session.isRemembered()),

  /** Continues with the last user, with or without a network. */
  resume() {
    if (!isReloaded()) {
      isUnconfirmed = true
      // The launcher treats this like any other sign-in.
      kept.loginFlag.set(true)
    }
    startServices()
  },
  refresh,
  signInNeeded,

  /**
   * A token that lets the remembered user start without typing. Rejects after `patience` ms; the refresh token of a later
   * answer is stored all the same.
   */
  renew(patience: number) {
    const silence = new Promise<never>((_answer, fail) => setTimeout(() => fail(noAnswer()), patience))
    return Promise.race([oneByOne(renewed), silence])
  },
  isUser: (record: UserInfo) => sameUser(kept.USER_INFO.get(), record),

  /** Reloads the user's record, which the user or somebody else may have changed. */
  async reloadUser() {
    const record = await call.get<UserInfo>('basicPort', 'OuManagement/GetWithCurrentUser', undefined, { quiet: true })
    // The user may have signed out in the meantime.
    if (user.value && sameUser(user.value, record)) keepUser(record)
  },

  /**
   * Signs the user out on this device and removes the user's data; counted goods stay. `keepsWork`: so do typed entries
   * and the open sale, until somebody else signs in.
   */
  end({ keepsWork = false } = {}) {
    clearInterval(clock)
    void endTokens({ refresh_token: kept.Token_FRESH_FLAG.get(), access_token: kept.token.get() })
    const lastUser = kept.USER_INFO.get()
    storage.endSignIn(keepsWork ? ['local', 'session'] : undefined)
    if (keepsWork) kept.USER_INFO.set(lastUser)
    kept.USER_LOGOUT.set(true)
    kept.ssh.set(false)
    state.downLoadTaskCache.status = 0
    forgetUser()
    active.value = false
    user.value = undefined
  },
}

/** Set when another window has signed out, or switched to another user, shop or customer. */
const isStopped = stored<boolean>('isStopped', { in: 'session', until: 'removed' })

/** Connects the session to the client, the page stack and the other windows. Called once, before the first page. */
export function prepareSession() {
  restoreGroup()
  const owner = workOf.get()
  if (owner && owner !== nameOf(user.value)) {
    storage.endSignIn(['session'])
    pageStack.remove()
  }
  // The page in the address may belong to the last shop, and makes no sense without the pages below it.
  isStopped.take(() => history.replaceState(null, '', '#'))
  connectSession({ signInNeeded, tokenReady })
  setUserTimeZone(() => user.value?.timeZoneId)
  state.languageSelectKey = kept.languageSelectKey.get() ?? ''
  state.appLanguage = initialLanguage()
  document.documentElement.lang = state.appLanguage
  pages.guard((page, address) => {
    if (page.public || active.value) return undefined
    return `${signInPage}?next=${encodeURIComponent(address)}`
  })
  document.addEventListener(
    'visibilitychange',
    () => document.visibilityState === 'visible' && clock && void lookAfterSession(),
  )
  for (const name of ['online', 'offline']) {
    window.addEventListener(name, () => {
      offline.value = !device.online
      if (clock) void lookAfterSession()
    })
  }
  const shopHere = () => currentShop.value?.id
  let stopped = false
  storage.watchOtherWindows(
    [kept.USER_INFO, kept.apiUrl, kept.CurrentShopID, kept.ContactDetail, kept.USER_LOGOUT],
    async (key) => {
      if (!user.value || stopped) return
      const isUnchanged =
        key !== 'ContactDetail' &&
        sameUser(user.value, kept.USER_INFO.get()) &&
        shopHere() === kept.CurrentShop.get()?.id
      if (isUnchanged && !kept.USER_LOGOUT.get()) return
      stopped = true
      isStopped.set(true)
      pageStack.remove()
      await dialogs.alert({
        title: '此窗口已停用',
        content: '另一个窗口已切换用户、门店或客户，请重新加载后继续。',
        confirmText: '重新加载',
      })
      location.reload()
    },
  )
}

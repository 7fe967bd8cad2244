import { shallowRef } from 'vue'
import { device, dialogs, events, pages, pageStack, storage, stored } from '@/platform'
import { currentShop, type Environment, forgetUser, kept, state, type UserInfo } from '@/store'
import { GetDateTime, setUserTimeZone } from '@/common'
import { askAdmission, isRemembered } from './admission'
import { call } from './call'
import { connectSession } from './askers'
import type { ServerError } from './errors'
import { config } from './environment'
import { restoreGroup, switchToGroup } from './groups'
import { GET_LANGUAGE_BY_URL, getSystemLanguages, storedLanguage } from './languages'
import { recordClientId } from './pushClient'
import { endTokens, noAnswer, requestToken, type Grant } from './token'

export const signInPage = '/pages/login/login'

/** A sign-in that has its token. Nothing of it is kept before it is complete: whoever gives it up leaves no trace. */
export interface Entry {
  username: string
  groupCode: string | undefined
  environment: Environment
  grant: Grant
}

/** Whose work this window holds. Another one may have signed in somebody else while this one slept. */
const workOf = stored<string>('workOf', { in: 'session', until: 'removed' })
const nameOf = (record?: UserInfo) => `${record?.groupId}/${record?.userId}`

const user = shallowRef(kept.token.get() ? kept.USER_INFO.get() : undefined)
/** Somebody has signed in, or gone on, in this window; a token of another one opens nothing here. */
const active = shallowRef(false)
/** Without a network the work goes on; the app says so. */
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

/** A refresh token serves once, so one asks at a time: of several windows, and of the clock and the sign-in page. */
let lastAsked: Promise<unknown> = Promise.resolve()
function oneByOne<T>(ask: () => Promise<T>): Promise<T> {
  if (navigator.locks) return navigator.locks.request('token', ask)
  // Over http a browser has no locks: one window at least waits for itself.
  const answer = lastAsked.then(ask, ask)
  lastAsked = answer
  return answer
}

/** A grant for the remembered user; nothing when there is nothing to ask with. The next refresh token is kept at once. */
async function renewed(): Promise<Grant | undefined> {
  const refresh_token = kept.Token_FRESH_FLAG.get()
  const username = kept.userTokenInfo.get()?.username
  if (!refresh_token || !username) return undefined
  const grant = await requestToken({ username, refresh_token })
  // Whoever has signed out or in since then has no use for it.
  if (kept.Token_FRESH_FLAG.get() !== refresh_token) return undefined
  if (grant.refresh_token) kept.Token_FRESH_FLAG.set(grant.refresh_token)
  return grant
}

/**
 * Takes a new token for the same user. False when there is nothing to take it with; throws when the
 * sign-in host refuses or doesn't answer. Of several windows one asks, and the others find its token.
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
    // No answer closes nothing: the next tick asks again. A refusal does.
    if ((error as ServerError).outcome !== 'unknown') signInNeeded()
  }
}

let renewing: Promise<void> | undefined
async function checkToken() {
  if (!kept.token.get() || secondsLeft() > 5 * 60) return
  await (renewing ??= renewToken().finally(() => (renewing = undefined)))
}

/** A device that wakes up asks with a token that has run out: such a request waits a moment for the next one. */
function tokenReady() {
  const hasRunOut = !!kept.TOKEN_FRESHTIME.get() && secondsLeft() <= 0
  if (!hasRunOut || !active.value || offline.value) return undefined
  return Promise.race([checkToken(), new Promise((resolve) => setTimeout(resolve, 3000))])
}

/** Opens sign-in above the work, which is there again when the same user comes back. */
function signInNeeded() {
  // Its privacy policy may stand above it.
  if (pages.root.pages.some(({ route }) => route === signInPage.slice(1))) return
  void pages.root.open(signInPage)
}

/** A remembered user is at his menu before the back end has said whether he still may be. */
let unconfirmed = false

async function confirmUser() {
  const who = user.value
  if (!unconfirmed || !who) return
  unconfirmed = false
  try {
    const { record, shopCheck } = await askAdmission({ quiet: true })
    if (!active.value || !sameUser(who, user.value)) return
    if (!shopCheck) {
      keepUser(record)
      return rememberUser()
    }
  } catch (error) {
    if (!active.value || !sameUser(who, user.value)) return
    // No answer closes nothing: the next tick asks again.
    if ((error as ServerError).outcome !== 'refused') return void (unconfirmed = true)
  }
  // The work stays, but nothing more comes from the back end before sign-in has settled it.
  kept.token.remove()
  kept.aliToken.remove()
  signInNeeded()
}

const lookAfterSession = () => checkToken().then(confirmUser)

/** Starts what runs as long as somebody is signed in. Every start ends the one before. */
function startServices() {
  active.value = true
  workOf.set(nameOf(user.value))
  clearInterval(clock)
  clock = setInterval(lookAfterSession, minute)
  void lookAfterSession()
  void recordClientId()
  void getSystemLanguages({ quiet: true })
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
}

/** The days for which the device remembers its user begin anew. */
function rememberUser() {
  const username = kept.userTokenInfo.get()?.username
  if (kept.ssh.get() && username) kept.sshInfo.set({ username, valid: session.today() })
  else kept.sshInfo.remove()
}

/** After a reload the window finds its pages again. */
const isReloaded = () => !!pageStack.get()

export const session = {
  user,
  offline,
  signedIn: active,

  /** Today, in the form in which the remembered sign-in is dated. */
  today: () => GetDateTime(Date.now(), 'date'),

  /** Completes a sign-in. Answers whether the same user was signed in before. */
  begin({ username, groupCode, environment, grant }: Entry, record: UserInfo, remember: boolean) {
    const same = sameUser(kept.USER_INFO.get(), record)
    if (!same) {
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
    unconfirmed = false
    keepToken(grant, false)
    startServices()
    return same
  },

  /** Whether the device signs its last user in by itself. */
  isRemembered: () => !!kept.ssh.get() && isRemembered(kept.sshInfo.get()?.valid, session.today()),

  /** Whether a window may start with the user whom the device knows: after a reload, or since he is remembered. */
  canGoOn: () =>
    !!user.value && !!kept.token.get() && !kept.USER_LOGOUT.get() && (isReloaded() || session.isRemembered()),

  /** Goes on with the user whom the device knows, whether or not there is a network. */
  resume() {
    if (!isReloaded()) {
      unconfirmed = true
      // For the launcher this is a sign-in like any other.
      kept.loginFlag.set(true)
    }
    startServices()
  },
  refresh,
  signInNeeded,

  /**
   * A token with which the remembered user can begin again without typing. Nobody waits longer than `patience`, in ms;
   * the refresh token of a later answer is kept all the same.
   */
  renew(patience: number) {
    const silence = new Promise<never>((_answer, fail) => setTimeout(() => fail(noAnswer()), patience))
    return Promise.race([oneByOne(renewed), silence])
  },
  isUser: (record: UserInfo) => sameUser(kept.USER_INFO.get(), record),

  /** Asks for the user's record again, since he or somebody else may have changed it. */
  async reloadUser() {
    const record = await call.get<UserInfo>('basicPort', 'OuManagement/GetWithCurrentUser', undefined, { quiet: true })
    // He may have signed out in the meantime.
    if (user.value && sameUser(user.value, record)) keepUser(record)
  },

  /** Ends the sign-in on this device. What belongs to the user goes with it; counted goods stay. */
  end() {
    clearInterval(clock)
    void endTokens({ refresh_token: kept.Token_FRESH_FLAG.get(), access_token: kept.token.get() })
    storage.endSignIn()
    kept.USER_LOGOUT.set(true)
    kept.ssh.set(false)
    state.downLoadTaskCache.status = 0
    forgetUser()
    active.value = false
    user.value = undefined
  },
}

/** Wires the session to the client, the page stack and the other windows. Called once, before the first page. */
export function prepareSession() {
  restoreGroup()
  const owner = workOf.get()
  if (owner && owner !== nameOf(user.value)) {
    storage.endSignIn(['session'])
    pageStack.remove()
  }
  connectSession({ signInNeeded, tokenReady })
  setUserTimeZone(() => user.value?.timeZoneId)
  state.languageSelectKey = kept.languageSelectKey.get() ?? ''
  state.appLanguage = storedLanguage()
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
      const same =
        key !== 'ContactDetail' &&
        sameUser(user.value, kept.USER_INFO.get()) &&
        shopHere() === kept.CurrentShop.get()?.id
      if (same && !kept.USER_LOGOUT.get()) return
      stopped = true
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

import { shallowRef } from 'vue'
import { call, config, connectGuide, messageOf, ServerError, session } from '@/api'
import { pages, stored } from '@/platform'
import { kept, type GuideRecord } from '@/store'
import { recordIn, tokenIn } from './token'

interface Node {
  moduleCode: string
  childNodes?: Node[] | null
}

/** One of the accounts that belong to a mobile number. Its names are assumed: without them a guide chooses among bare numbers. */
export interface GuideAccount {
  groupId: number
  ouId: number
  employeeId: number
  ouName?: string
  shopName?: string
  employeeName?: string
}

/** How the mall counts the guide's orders. */
const paraValue = stored<string>('paraValue', { in: 'local', until: 'signOut' })
/** The guide signed in with a password of their own, so only they can renew the token. */
const byPassword = stored<boolean>('guideByPassword', { in: 'local', until: 'signOut' })
/** The token was given to somebody who may be no guide, such as a user who looks at a member. It is renewed in the same way. */
const mayBeNone = stored<boolean>('guideMayBeNone', { in: 'local', until: 'signOut' })
/** The chosen business area, until the next sign-in. */
export const selectArea = stored<{ id: number; name: string; levelNo: number }>('selectArea', {
  in: 'local',
  until: 'signOut',
})

/** The rights are only kept in memory, and belong to the token with which they were loaded. */
const rights = shallowRef<{ token?: string; codes: string[] }>({ codes: [] })
const token = () => kept.Authorization.get()

/** All codes of a module tree, parents before their children. */
const codesOf = (nodes?: Node[] | null): string[] =>
  (nodes ?? []).flatMap(({ moduleCode, childNodes }) => [moduleCode, ...codesOf(childNodes)])

function saveSession(headers: Headers | undefined, record?: GuideRecord) {
  const newToken = tokenIn(headers)
  const guide = record ?? recordIn(newToken)
  // When the answer has no new token, the last one is still valid if it belongs to the same guide.
  if (!guide || (!newToken && recordIn(token())?.employeeId !== guide.employeeId))
    throw new ServerError('授权失败，请重试')
  if (newToken) kept.Authorization.set(newToken)
  kept.guiderMess.set(guide)
}

async function loadRights() {
  const tokenBefore = token()
  const codes = codesOf(await call.get<Node[] | null>('wx', 'GuiderV2Login/GetModulesTree', undefined, { as: 'guide' }))
  if (tokenBefore === token()) rights.value = { token: tokenBefore, codes }
  void loadParameter()
  return codes
}

async function loadParameter() {
  const ouId = kept.guiderMess.get()?.employeeOuId
  try {
    const found = await call.get<{ paraValue: string } | null>(
      'wx',
      'GuiderV2Login/GetParaByCode',
      { ouId, code: 'SC0006' },
      { as: 'guide', quiet: true },
    )
    paraValue.set(found?.paraValue)
  } catch (error) {
    // Keep the last value.
    console.warn(error)
  }
}

/** Signs the ERP's user in as a guide. */
async function signInEmployee(maybeNotGuider = false) {
  const { groupId, employeeId } = session.user.value ?? {}
  const query = new URLSearchParams({
    groupId: String(groupId ?? ''),
    employeeId: String(employeeId ?? ''),
    ...(maybeNotGuider && { maybeNotGuider: 'true' }),
  })
  let headers: Headers | undefined
  const record = await call.post<GuideRecord>(
    'wx',
    `GuiderV2Login/AppEmployeeLogin?${query}`,
    {},
    { as: 'user', headers: (given) => (headers = given) },
  )
  saveSession(headers, record)
  byPassword.remove()
  mayBeNone.set(maybeNotGuider || undefined)
}

/** Returns the accounts to choose from when there are several; undefined once the guide is signed in. */
async function signInPassword(
  mobile: string,
  pwd: string,
  sureWorker?: Pick<GuideAccount, 'groupId' | 'ouId' | 'employeeId'>,
): Promise<GuideAccount[] | undefined> {
  const { group_id: groupId, ou_id: ouId } = config()
  let headers: Headers | undefined
  const answer = await call.post<{ success?: boolean; result?: GuideAccount[] | null } | null>(
    'wx',
    'GuiderV2Login/Login',
    { mobile, pwd, ...(sureWorker ? { sureWorker } : { groupId, ouId }) },
    { as: 'nobody', unwrap: 'body', headers: (given) => (headers = given) },
  )
  selectArea.remove()
  const accounts = answer?.result
  if (!sureWorker && (accounts?.length ?? 0) > 1) return accounts!
  if (answer?.success === false) throw new ServerError(messageOf(answer) ?? '没有找到导购账号', answer)
  if (!accounts?.length && !tokenIn(headers)) throw new ServerError('没有找到导购账号')
  saveSession(headers)
  byPassword.set(true)
  return undefined
}

/** Opens the password page above the present one. The request fails, so that no mask stays open; the guide repeats it afterwards. */
const passwordPage = '/pages/guider/login/login?again=true'
/**
 * Going back from the password page also leaves the guide's pages. Until they are closed, they must not open it again.
 */
let isLeaving = false
function askPassword() {
  if (!isLeaving && !pages.root.pages.some(({ address }) => passwordPage.endsWith(address)))
    void pages.root.open(passwordPage)
  return false
}

let renewing: Promise<boolean> | undefined
async function renew() {
  if (byPassword.get()) return askPassword()
  const codes = rights.value.token === token() ? rights.value.codes : undefined
  try {
    await signInEmployee(mayBeNone.get())
    if (codes) rights.value = { token: token(), codes }
    return true
  } catch (error) {
    console.warn(error)
    return false
  }
}
const renewOnce = () => (renewing ??= renew().finally(() => (renewing = undefined)))
connectGuide(renewOnce)

let entering: Promise<void> | undefined
async function enter(maybeNotGuider: boolean) {
  const isOther = maybeNotGuider && byPassword.get()
  if (isOther || !token() || !kept.guiderMess.get()) await signInEmployee(maybeNotGuider)
  await loadRights()
}

/**
 * The shopping guide who works on this device, with the guide's record and rights. Both are removed when the user signs
 * out.
 */
export const guide = {
  get record(): Partial<GuideRecord> {
    return kept.guiderMess.get() ?? {}
  },
  /** The shop for which the guide's figures are shown. */
  get shopId() {
    return guide.record.shopIdList?.[0]
  },
  get orderKind() {
    return paraValue.get()
  },
  can: (code: string) => rights.value.codes.includes(code) && rights.value.token === token(),
  /** `asUser`: for the ERP's own user, and not for whoever has signed in as a guide with a password. */
  isReady: (asUser = false) => !!token() && rights.value.token === token() && !(asUser && byPassword.get()),
  /** Resolves once the guide is signed in and the rights are loaded: after a reload, or when a page is opened from elsewhere. */
  ready: (maybeNotGuider = false) =>
    guide.isReady(maybeNotGuider)
      ? Promise.resolve()
      : (entering ??= enter(maybeNotGuider).finally(() => (entering = undefined))),
  hasRights: () => guide.isReady() && rights.value.codes.length > 0,

  signInEmployee,
  signInPassword,
  /** While the guide's pages are left, none asks for the password. */
  async whileLeaving(leave: () => Promise<unknown>) {
    isLeaving = true
    await leave().finally(() => (isLeaving = false))
  },
  /** Renews an expired token; returns false when that isn't possible. */
  renew: renewOnce,
  loadRights,
}

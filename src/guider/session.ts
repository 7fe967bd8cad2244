import { shallowRef } from 'vue'
import { call, config, connectGuide, ServerError, session } from '@/api'
import { pages, stored } from '@/platform'
import { kept, type GuideRecord } from '@/store'
import { recordIn, tokenIn } from './token'

interface Node {
  moduleCode: string
  childNodes?: Node[] | null
}

/** One of the accounts that belong to a mobile number. */
export interface GuideAccount {
  groupId: number
  ouId: number
  employeeId: number
  ouName?: string
  shopName?: string
  employeeName?: string
}

/** How the mall counts her orders. */
const paraValue = stored<string>('paraValue', { in: 'local', until: 'signOut' })
/** She came in by her own password: nobody else can renew her token. */
const byPassword = stored<boolean>('guideByPassword', { in: 'local', until: 'signOut' })
/** The business area that she has chosen, until she signs in anew. */
export const selectArea = stored<{ id: number; name: string; levelNo: number }>('selectArea', {
  in: 'local',
  until: 'signOut',
})

/** What she may do lives in memory, and counts for the token it was asked with. */
const rights = shallowRef<{ token?: string; codes: string[] }>({ codes: [] })
const token = () => kept.Authorization.get()

/** All codes of a module tree, each before those below it. */
const codesOf = (nodes?: Node[] | null): string[] =>
  (nodes ?? []).flatMap(({ moduleCode, childNodes }) => [moduleCode, ...codesOf(childNodes)])

function keep(headers: Headers | undefined, record?: GuideRecord) {
  const given = tokenIn(headers)
  const guide = record ?? recordIn(given)
  // Without a token of its own the one before serves, if it is hers.
  if (!guide || (!given && recordIn(token())?.employeeId !== guide.employeeId))
    throw new ServerError('授权失败，请重试')
  if (given) kept.Authorization.set(given)
  kept.guiderMess.set(guide)
}

async function loadRights() {
  const asked = token()
  const codes = codesOf(await call.get<Node[] | null>('wx', 'GuiderV2Login/GetModulesTree', undefined, { as: 'guide' }))
  if (asked === token()) rights.value = { token: asked, codes }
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
    // The value from before stays.
    console.warn(error)
  }
}

/** The ERP's user becomes the guide that he is. */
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
  keep(headers, record)
  byPassword.remove()
}

/** Answers the accounts to choose from where there are several; nothing once she is signed in. */
async function signInPassword(
  mobile: string,
  pwd: string,
  sureWorker?: Pick<GuideAccount, 'groupId' | 'ouId' | 'employeeId'>,
): Promise<GuideAccount[] | undefined> {
  const { group_id: groupId, ou_id: ouId } = config()
  let headers: Headers | undefined
  const found = await call.post<GuideAccount[] | null>(
    'wx',
    'GuiderV2Login/Login',
    { mobile, pwd, ...(sureWorker ? { sureWorker } : { groupId, ouId }) },
    { as: 'nobody', headers: (given) => (headers = given) },
  )
  selectArea.remove()
  if (!sureWorker && (found?.length ?? 0) > 1) return found!
  if (!found?.length && !tokenIn(headers)) throw new ServerError('没有找到导购账号')
  keep(headers)
  byPassword.set(true)
  return undefined
}

/** She gives it above her work, and then does again what was refused: nothing waits for her, not even behind a mask. */
const passwordPage = '/pages/guider/login/login?again=true'
function askPassword() {
  if (!pages.root.pages.some(({ address }) => passwordPage.endsWith(address))) void pages.root.open(passwordPage)
  return false
}

let renewing: Promise<boolean> | undefined
async function renew() {
  if (byPassword.get()) return askPassword()
  const codes = rights.value.token === token() ? rights.value.codes : undefined
  try {
    await signInEmployee()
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
  if (!token() || !kept.guiderMess.get()) await signInEmployee(maybeNotGuider)
  await loadRights()
}

/** The shopping guide who works on this device: her record, and what she may do. Both end with the user's sign-in. */
export const guide = {
  get record(): Partial<GuideRecord> {
    return kept.guiderMess.get() ?? {}
  },
  /** The shop of her figures. */
  get shopId() {
    return guide.record.shopIdList?.[0]
  },
  get orderKind() {
    return paraValue.get()
  },
  can: (code: string) => rights.value.codes.includes(code) && rights.value.token === token(),
  isReady: () => !!token() && rights.value.token === token(),
  /** Signed in, with her rights there: after a reload, or where a page was opened from outside the sub-app. */
  ready: (maybeNotGuider = false) =>
    guide.isReady() ? Promise.resolve() : (entering ??= enter(maybeNotGuider).finally(() => (entering = undefined))),
  hasRights: () => guide.isReady() && rights.value.codes.length > 0,

  signInEmployee,
  signInPassword,
  /** A new token for the one that has run out; false when there is none to be had. */
  renew: renewOnce,
  loadRights,
}

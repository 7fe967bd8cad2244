import { ServerError, type Translate } from '@/api'
import { dateText, isKnownDate, momentText, readDate, serverTime } from '@/common'
import { longestRequest, stored } from '@/platform'
import { kept } from '@/store'
import { isOpenAt, statusOf, statusText, type CodeService, type Found } from './codeService'

/** The parts of a service that are needed to look up a code. */
export type Asked = Pick<CodeService, 'isCoupon' | 'takes' | 'refusedCode' | 'lookUp' | 'details'> &
  Partial<Pick<CodeService, 'shopId'>>

/**
 * Write-offs that were sent but got no response, with their time. The user may try again, which does no harm, because a
 * code can be used only once. The first try is remembered until it is known who has used the code.
 */
const unanswered = stored<Record<string, number>>('unansweredWriteOffs', { in: 'large', until: 'signOut' })
/** Whether a write-off without a response still matters. After an hour the customer is no longer at the counter. */
const stillMatters = (since: number) => serverTime().getTime() - since < 3_600_000
const otherTries = (codeAddress: string) =>
  Object.fromEntries(
    Object.entries(unanswered.get() ?? {}).filter(([address, since]) => address !== codeAddress && stillMatters(since)),
  )

/** The time at which the code was sent without a response; undefined if it wasn't. */
export function triedAt({ details }: Asked, code: string) {
  const since = unanswered.get()?.[details(code)] ?? 0
  return stillMatters(since) ? since : undefined
}
/** Called before a code is sent. If the app closes before the response, the customer must not be turned away. */
export function noteWriteOff({ details }: Asked, code: string) {
  unanswered.set({ ...otherTries(details(code)), [details(code)]: serverTime().getTime() })
  return unanswered.written()
}
export const forgetWriteOff = ({ details }: Asked, code: string) => unanswered.set(otherTries(details(code)))

/** open: it can be written off. done: this shop has written it off, though no answer came. */
export interface CodeState {
  state: 'open' | 'refused' | 'done'
  reason: string
  found?: Found
  /** The service knows the code, so there are details to show even if the code was used. */
  hasDetails?: boolean
}

const timeOf = (found?: Found) => [found?.luckTime, found?.usageTime].find(isKnownDate) ?? ''
/** Whether it was the earlier try that used the code: the shop is the same, and the time about the same. */
function isOwn({ shopId }: Asked, found: Found, tryTime: number) {
  const shop = kept.CurrentShop.get()
  const isThen = Math.abs(readDate(timeOf(found)).getTime() - tryTime) <= longestRequest
  return isThen && !!shop && shop.id === shopId?.() && shop.name === found.name
}

/** Looks up the state of a code. Throws when it can't be found out. */
export async function stateOfCode(service: Asked, code: string, t: Translate): Promise<CodeState> {
  const answer = await service.lookUp(code)
  const found = answer?.resultInfo ?? undefined
  if (![0, service.refusedCode].includes(answer?.code))
    throw new ServerError(t('answerNotUnderstood', '核销服务返回的内容无法识别，请重试'), answer, 'unknown')
  if (answer.code === 0 && (!found || isOpenAt(service, found))) return { state: 'open', reason: '', found }

  const reason = answer.msg || (found && statusText(service, found, t)) || t('codeRefused', '这个码不能核销')
  const tryTime = triedAt(service, code)
  if (!tryTime || (found && statusOf(service, found) !== 1))
    return { state: 'refused', reason, found, hasDetails: answer.code === 0 }
  if (found && isOwn(service, found, tryTime)) return { state: 'done', reason: '', found }
  // Shows when and where the code was used, so that the user can decide.
  const usage = [timeOf(found) && momentText(timeOf(found)), found?.name].filter(Boolean).join(' ')
  const doubt = t('writeOffDoubt', '{0} 的核销没有收到结果，请核对后再把奖品或优惠给顾客', dateText(tryTime, 'H:i'))
  return { state: 'refused', reason: `${reason}${usage && `（${usage}）`}\n${doubt}`, found }
}

import { ServerError, type Translate } from '@/api'
import { dateText, isKnownDate, momentText, readDate, serverTime } from '@/common'
import { longestRequest, stored } from '@/platform'
import { kept } from '@/store'
import { isOpenAt, statusOf, statusText, type CodeService, type Found } from './codeService'

/** The parts of a service that are needed to look up a code. */
export type Asked = Pick<CodeService, 'isCoupon' | 'takes' | 'refusedCode' | 'lookUp' | 'details'> &
  Partial<Pick<CodeService, 'shopId'>>

/**
 * Write-offs that were sent and got no answer, with their time. A second try does no harm, since a code can be used only once,
 * so the user may try again; the first try counts until the code says who has used it.
 */
const unanswered = stored<Record<string, number>>('unansweredWriteOffs', { in: 'large', until: 'signOut' })
/** After an hour the customer is no longer at the counter. */
const counts = (since: number) => serverTime().getTime() - since < 3_600_000
const others = (asked: string) =>
  Object.fromEntries(
    Object.entries(unanswered.get() ?? {}).filter(([address, since]) => address !== asked && counts(since)),
  )

/** When the code was sent without an answer, if it was. */
export function triedAt({ details }: Asked, code: string) {
  const since = unanswered.get()?.[details(code)] ?? 0
  return counts(since) ? since : undefined
}
/** Called before a code is sent: if the app closes then, the customer must not be turned away. */
export function noteWriteOff({ details }: Asked, code: string) {
  unanswered.set({ ...others(details(code)), [details(code)]: serverTime().getTime() })
  return unanswered.written()
}
export const forgetWriteOff = ({ details }: Asked, code: string) => unanswered.set(others(details(code)))

/** open: it can be written off. done: this shop has written it off, though no answer came. */
export interface CodeState {
  state: 'open' | 'refused' | 'done'
  reason: string
  found?: Found
  /** The service knows its number, so a used code has details as well. */
  hasDetails?: boolean
}

const timeOf = (found?: Found) => [found?.luckTime, found?.usageTime].find(isKnownDate) ?? ''
/** Whether a used code was used by the earlier try: in this shop, at that time. */
function isOwn({ shopId }: Asked, found: Found, tried: number) {
  const shop = kept.CurrentShop.get()
  const isThen = Math.abs(readDate(timeOf(found)).getTime() - tried) <= longestRequest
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
  const tried = triedAt(service, code)
  if (!tried || (found && statusOf(service, found) !== 1))
    return { state: 'refused', reason, found, hasDetails: answer.code === 0 }
  if (found && isOwn(service, found, tried)) return { state: 'done', reason: '', found }
  // The user sees when and where it was used, and can judge.
  const usage = [timeOf(found) && momentText(timeOf(found)), found?.name].filter(Boolean).join(' ')
  const doubt = t('writeOffDoubt', '{0} 的核销没有收到结果，请核对后再把奖品或优惠给顾客', dateText(tried, 'H:i'))
  return { state: 'refused', reason: `${reason}${usage && `（${usage}）`}\n${doubt}`, found }
}

import { ServerError, type Translate } from '@/api'
import { stored } from '@/platform'
import { isOpenAt, statusOf, statusText, type Door, type Found } from './door'

/** What is needed to look a code up. */
export type Asked = Pick<Door, 'takes' | 'refusedCode' | 'lookUp' | 'details'>

/**
 * What was sent to be written off and had no answer, with its time. Whether it went through shows when it is looked up
 * again, at the same door: another one refuses the code for reasons of its own.
 */
const unanswered = stored<Record<string, number>>('unansweredWriteOffs', { in: 'large', until: 'signOut' })
/** Later somebody else may have used the code. */
const counts = (since: number) => Date.now() - since < 3_600_000
const others = (asked: string) =>
  Object.fromEntries(
    Object.entries(unanswered.get() ?? {}).filter(([address, since]) => address !== asked && counts(since)),
  )
const isUnanswered = (address: string) => counts(unanswered.get()?.[address] ?? 0)

/** Before a code goes out: a closed app must not turn the customer away. */
export function noteWriteOff({ details }: Asked, code: string) {
  unanswered.set({ ...others(details(code)), [details(code)]: Date.now() })
  return unanswered.written()
}
export const forgetWriteOff = ({ details }: Asked, code: string) => unanswered.set(others(details(code)))

/** open: it can be written off. done: it was by us, though no answer came. */
export interface Standing {
  state: 'open' | 'refused' | 'done'
  reason: string
  found?: Found
}

/** How a code stands. What can't be told is thrown. */
export async function standingOf(door: Asked, code: string, t: Translate): Promise<Standing> {
  const answer = await door.lookUp(code)
  const found = answer?.resultInfo ?? undefined
  if (![0, door.refusedCode].includes(answer?.code))
    throw new ServerError(t('answerNotUnderstood', '核销服务没有给出有效的回答，请重试'), answer, 'unknown')
  const isOpen = answer.code === 0 && (!found || isOpenAt(door, found))
  if (isOpen) forgetWriteOff(door, code)
  else if (isUnanswered(door.details(code)) && (!found || statusOf(found) === 1))
    return { state: 'done', reason: '', found }
  return {
    state: isOpen ? 'open' : 'refused',
    reason: isOpen ? '' : answer.msg || (found && statusText(found, t)) || t('codeRefused', '这个码不能核销'),
    found,
  }
}

import { ServerError, type Translate } from '@/api'
import { stored } from '@/platform'
import { statuses, statusOf, statusText, type Door, type Found } from './door'

/** Codes that were sent to be written off and had no answer. Whether it went through shows when they are looked up again. */
const unanswered = stored<string[]>('unansweredWriteOffs', { in: 'large', until: 'signOut' })
const others = (code: string) => (unanswered.get() ?? []).filter((other) => other !== code)

/** Before a code goes out: a closed app must not turn the customer away. */
export function noteWriteOff(code: string) {
  unanswered.set([...others(code), code])
  return unanswered.written()
}
export const forgetWriteOff = (code: string) => unanswered.set(others(code))

/** open: it can be written off. done: it was by us, though no answer came. */
export interface Standing {
  state: 'open' | 'refused' | 'done'
  reason: string
  found?: Found
}

/** How a code stands. What can't be told is thrown. */
export async function standingOf(door: Pick<Door, 'refusedCode' | 'lookUp'>, code: string, t: Translate): Promise<Standing> {
  const answer = await door.lookUp(code)
  const found = answer?.resultInfo ?? undefined
  if (![0, door.refusedCode].includes(answer?.code)) throw new ServerError(t('answerNotUnderstood', '核销服务没有给出有效的回答，请重试'), answer, 'unknown')
  const isOpen = answer.code === 0 && (!found || !!statuses[statusOf(found)]?.isOpen)
  if (isOpen) forgetWriteOff(code)
  else if (unanswered.get()?.includes(code) && (!found || statusOf(found) === 1)) return { state: 'done', reason: '', found }
  return { state: isOpen ? 'open' : 'refused', reason: isOpen ? '' : answer.msg || (found && statusText(found, t)) || t('codeRefused', '这个码不能核销'), found }
}

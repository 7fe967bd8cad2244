import { ServerError, type Translate } from '@/api'
import { mayBeDone, refreshSet } from '@/changes'
import { StoppedWaiting, withLongLoading } from '@/platform'
import { answerScan } from '@/scan'
import { stateOfCode, forgetWriteOff, noteWriteOff, triedAt } from './codeState'
import type { CodeAnswer, CodeService } from './codeService'
import { remind } from './useCodeCheck'
import type { ShownCode } from './useShownCode'

/**
 * Writes the shown code off. That happens behind a mask: what the user must read is the answer, for whoever has taken the mask
 * away.
 */
export function useWriting(service: CodeService, t: Translate, shown: ShownCode) {
  const notDone = () => t('notWrittenOff', '没有核销，请再试一次')

  function doubt() {
    shown.state.value = 'failed'
    return t('writeOffUnknown', '没有收到结果，不知道是否已核销。请联网后重新查询，再把奖品或优惠给顾客。')
  }

  /** How a write-off has ended for which nobody has waited. By now another code may be on the screen. */
  async function hear(asked: string, sent: Promise<CodeAnswer>, isSecond: boolean) {
    const answer = await sent.catch(() => undefined)
    const isDone = answer?.code === 0
    if (isDone || (answer?.code === service.refusedCode && !isSecond)) forgetWriteOff(service, asked)
    if (shown.isShown(asked)) return isDone ? shown.succeed() : shown.ask()
    const now = isDone ? undefined : await stateOfCode(service, asked, t).catch(() => 'unknown' as const)
    if (now === 'unknown') return
    const isUsed = !now || now.state === 'done'
    if (isUsed) refreshSet()
    const words = isUsed ? t('UnderwritingSuccess', '核销成功') : now.reason || notDone()
    await remind(`${asked}：${words}`, t)
  }

  /** Finds out how a write-off without an answer ended: a code that could be used before and is used now went through. */
  async function settle(asked: string) {
    try {
      const now = await stateOfCode(service, asked, t)
      if (shown.wentThrough(asked)) return ''
      shown.show(now)
      return now.state === 'done' ? '' : now.reason || notDone()
    } catch {
      return shown.wentThrough(asked) ? '' : doubt()
    }
  }

  async function refuse(asked: string, words: string) {
    forgetWriteOff(service, asked)
    answerScan('error')
    const now = await stateOfCode(service, asked, t).catch(() => undefined)
    if (now) shown.show(now)
    else shown.state.value = 'failed'
    return words
  }

  return async function write(asked: string) {
    // The first try may still come through, and then this one is refused.
    const isSecond = !!triedAt(service, asked)
    await noteWriteOff(service, asked)
    const sent = service.writeOff(asked)
    try {
      const answer = await withLongLoading(t('LoadingText', '加载中...'), sent)
      if (answer?.code === 0) return shown.succeed()
      return answer?.code === service.refusedCode && !isSecond
        ? await refuse(asked, answer.msg || t('codeRefused', '这个码不能核销'))
        : await settle(asked)
    } catch (error) {
      if (error instanceof StoppedWaiting) {
        void hear(asked, sent, isSecond)
        return doubt()
      }
      if (isSecond || mayBeDone(error)) return settle(asked)
      return refuse(asked, error instanceof ServerError ? error.message : notDone())
    }
  }
}

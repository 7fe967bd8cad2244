import { ServerError, type Translate } from '@/api'
import { mayBeDone, refreshSet } from '@/changes'
import { StoppedWaiting, withLongLoading } from '@/platform'
import { answerScan } from '@/scan'
import { stateOfCode, forgetWriteOff, noteWriteOff, triedAt } from './codeState'
import type { CodeAnswer, CodeService } from './codeService'
import { remind } from './useCodeCheck'
import type { ShownCode } from './useShownCode'

/**
 * Writes off the shown code while a mask covers the page. If the user closes the mask before the response arrives, the
 * result is shown later.
 */
export function useWriting(service: CodeService, t: Translate, shown: ShownCode) {
  const notDone = () => t('notWrittenOff', '没有核销，请再试一次')

  function doubt() {
    shown.state.value = 'failed'
    return t('writeOffUnknown', '没有收到结果，不知道是否已核销。请联网后重新查询，再把奖品或优惠给顾客。')
  }

  /** Shows the result of a write-off for which the user didn't wait. Another code may be on the screen by now. */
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

  /**
   * Finds out whether a write-off without a response has succeeded. It has if the code was used in this shop at about
   * that time.
   */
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
    // An earlier try may still succeed, and this one is then refused.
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

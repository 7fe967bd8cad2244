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
export function useWriting(service: CodeService, t: Translate, shownCode: ShownCode) {
  const notDone = () => t('notWrittenOff', '没有核销，请再试一次')

  function doubt() {
    shownCode.state.value = 'failed'
    return t('writeOffUnknown', '没有收到结果，不知道是否已核销。请联网后重新查询，再把奖品或优惠给顾客。')
  }

  /** Shows the result of a write-off for which the user didn't wait. Another code may be on the screen by now. */
  async function hear(code: string, pendingAnswer: Promise<CodeAnswer>, isSecond: boolean) {
    const answer = await pendingAnswer.catch(() => undefined)
    const isDone = answer?.code === 0
    if (isDone || (answer?.code === service.refusedCode && !isSecond)) forgetWriteOff(service, code)
    if (shownCode.isShown(code)) return isDone ? shownCode.succeed() : shownCode.ask()
    const codeState = isDone ? undefined : await stateOfCode(service, code, t).catch(() => 'unknown' as const)
    if (codeState === 'unknown') return
    const isUsed = !codeState || codeState.state === 'done'
    if (isUsed) refreshSet()
    const message = isUsed ? t('UnderwritingSuccess', '核销成功') : codeState.reason || notDone()
    await remind(`${code}：${message}`, t)
  }

  /**
   * Finds out whether a write-off without a response has succeeded. It has if the code was used in this shop at about
   * that time.
   */
  async function settle(code: string) {
    try {
      const codeState = await stateOfCode(service, code, t)
      if (shownCode.wentThrough(code)) return ''
      shownCode.show(codeState)
      return codeState.state === 'done' ? '' : codeState.reason || notDone()
    } catch {
      return shownCode.wentThrough(code) ? '' : doubt()
    }
  }

  async function refuse(code: string, message: string) {
    forgetWriteOff(service, code)
    answerScan('error')
    const codeState = await stateOfCode(service, code, t).catch(() => undefined)
    if (codeState) shownCode.show(codeState)
    else shownCode.state.value = 'failed'
    return message
  }

  return async function write(code: string) {
    // An earlier try may still succeed, and this one is then refused.
    const isSecond = !!triedAt(service, code)
    await noteWriteOff(service, code)
    const pendingAnswer = service.writeOff(code)
    try {
      const answer = await withLongLoading(t('LoadingText', '加载中...'), pendingAnswer)
      if (answer?.code === 0) return shownCode.succeed()
      return answer?.code === service.refusedCode && !isSecond
        ? await refuse(code, answer.msg || t('codeRefused', '这个码不能核销'))
        : await settle(code)
    } catch (error) {
      if (error instanceof StoppedWaiting) {
        void hear(code, pendingAnswer, isSecond)
        return doubt()
      }
      if (isSecond || mayBeDone(error)) return settle(code)
      return refuse(code, error instanceof ServerError ? error.message : notDone())
    }
  }
}

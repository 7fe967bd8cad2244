import { ref, shallowRef } from 'vue'
import { ServerError, showError, type Translate } from '@/api'
import { isOpen, refreshSet, useSeen } from '@/changes'
import { dialogs, StoppedWaiting, toast, usePage, withLoading, withLongLoading } from '@/platform'
import { answerScan, useScanner } from '@/scan'
import type { CodeAnswer, CodeService, Found } from './codeService'
import { rowsOf } from './rows'
import { forgetWriteOff, noteWriteOff, stateOfCode, triedAt, type CodeState } from './codeState'
import { remind } from './useCodeCheck'

/** The page of one code: what it stands for, and its write-off. Only the code on the screen can be written off. */
export function useWriteOff(service: CodeService, t: Translate) {
  const { query, rename, shown } = usePage()
  const code = ref(query.text('code'))
  const data = shallowRef<Found>()
  const reason = ref('')
  /** failed: the state of the code isn't known. */
  const state = ref<'asking' | 'failed' | CodeState['state']>('asking')
  let latest = 0
  let writing: Promise<unknown> = Promise.resolve()
  const seen = useSeen((found: Found) => rowsOf(found, t).map(([label, text]) => ({ key: label, label, text })))

  function show(codeState: CodeState) {
    data.value = codeState.found ?? data.value
    reason.value = codeState.reason
    state.value = codeState.state
    seen.show(data.value ?? {})
    if (codeState.state === 'done') succeed()
  }

  async function getdetail(next = code.value) {
    const own = ++latest
    if (next !== code.value) data.value = undefined
    code.value = next
    state.value = 'asking'
    try {
      const codeState = await stateOfCode(service, next, t)
      if (own !== latest) return
      if (codeState.state === 'refused') data.value = undefined
      show(codeState)
      // After a reload, pages below this one look up their codes, too.
      if (codeState.state !== 'refused' || !shown.value) return
      answerScan('error')
      await remind(codeState.reason, t)
    } catch (error) {
      if (own !== latest) return
      state.value = 'failed'
      showError(error)
    }
  }

  function succeed() {
    const own = ++latest
    const done = code.value
    forgetWriteOff(service, done)
    state.value = 'done'
    answerScan('success')
    // Loads when and where it was used; an error doesn't matter here.
    service.lookUp(done).then(
      ({ resultInfo }) => own === latest && resultInfo && (data.value = resultInfo),
      () => {},
    )
  }

  // The work runs behind a mask, and returns the message to show afterwards.

  function doubt() {
    state.value = 'failed'
    return t('writeOffUnknown', '没有收到回答，不知道是否已核销。请联网后重新查询，再把奖品或优惠给顾客。')
  }

  /** The outcome of a write-off for which the user hasn't waited. By now another code may be on the screen. */
  async function hear(asked: string, sent: Promise<CodeAnswer>, isSecond: boolean) {
    const answer = await sent.catch(() => undefined)
    const isDone = answer?.code === 0
    if (isDone || (answer?.code === service.refusedCode && !isSecond)) forgetWriteOff(service, asked)
    if (shown.value && code.value === asked) return isDone ? succeed() : getdetail()
    const codeState = isDone ? undefined : await stateOfCode(service, asked, t).catch(() => 'unknown' as const)
    if (codeState === 'unknown') return
    const isUsed = !codeState || codeState.state === 'done'
    if (isUsed) refreshSet()
    const words = isUsed
      ? t('UnderwritingSuccess', '核销成功')
      : codeState.reason || t('notWrittenOff', '没有核销，请再试一次')
    await remind(`${asked}：${words}`, t)
  }

  /** An earlier try may have succeeded meanwhile: then it is no refusal that the code is used. */
  const wentThrough = (asked: string) => state.value === 'done' && code.value === asked

  /** After no answer: a code that could be used before and is used now was written off. */
  async function settle(asked: string) {
    try {
      const codeState = await stateOfCode(service, asked, t)
      if (wentThrough(asked)) return ''
      show(codeState)
      return codeState.state === 'done' ? '' : codeState.reason || t('notWrittenOff', '没有核销，请再试一次')
    } catch {
      return wentThrough(asked) ? '' : doubt()
    }
  }

  async function refuse(asked: string, words: string) {
    forgetWriteOff(service, asked)
    answerScan('error')
    const codeState = await stateOfCode(service, asked, t).catch(() => undefined)
    if (codeState) show(codeState)
    else state.value = 'failed'
    return words
  }

  async function write(asked: string) {
    // The first try may still arrive, and then this one is refused.
    const isSecond = !!triedAt(service, asked)
    await noteWriteOff(service, asked)
    const sent = service.writeOff(asked)
    try {
      const answer = await withLongLoading(t('LoadingText', '加载中...'), sent)
      if (answer?.code === 0) return succeed()
      return answer?.code === service.refusedCode && !isSecond
        ? await refuse(asked, answer.msg || t('codeRefused', '这个码不能核销'))
        : await settle(asked)
    } catch (error) {
      if (error instanceof StoppedWaiting) {
        void hear(asked, sent, isSecond)
        return doubt()
      }
      if (isSecond || isOpen(error)) return settle(asked)
      return refuse(asked, error instanceof ServerError ? error.message : t('notWrittenOff', '没有核销，请再试一次'))
    }
  }

  /** The code may have been used or changed since it was shown. */
  async function isAsSeen(asked: string) {
    try {
      const codeState = await withLoading(t('LoadingText', '加载中...'), () => stateOfCode(service, asked, t))
      if (wentThrough(asked)) return false
      if (codeState.state === 'open') {
        const holds = !codeState.found || (await seen.accepts(codeState.found, t('writeOff', '核销'), t))
        data.value = codeState.found ?? data.value
        return holds
      }
      show(codeState)
      if (codeState.state === 'refused') await remind(codeState.reason, t)
    } catch (error) {
      showError(error)
    }
    return false
  }

  async function disappear() {
    const asked = code.value
    if (state.value !== 'open') return
    if (!service.mayWriteOff()) return toast(t('NoPermission', '暂无权限'))
    const shop =
      service.shopName && (await withLoading(t('LoadingText', '加载中...'), service.shopName).catch(() => ''))
    const isSure = await dialogs.confirm({
      title: shop ? t('writeOffIn', '在 {0} 核销', shop) : t('Tips', '提示'),
      content: t('writeOffQuestion', '管理员核销后，该券码将失效，不可再次使用，确认是否核销？'),
      confirmText: t('Confirm', '确认'),
      cancelText: t('Cancel', '取消'),
    })
    if (!isSure || !(await isAsSeen(asked)) || state.value !== 'open' || code.value !== asked) return
    state.value = 'asking'
    const work = withLoading(t('LoadingText', '加载中...'), () => write(asked))
    writing = work
    const words = await work
    if (words) await remind(words, t)
  }

  const scanner = useScanner(
    async (scan) => {
      await writing
      await getdetail(scan.code)
      rename({ code: scan.code })
    },
    {
      cameraPause: 'close',
      enableFeedback: false,
      onEmpty: () => void remind(t('PleaseScanCodeAgain', '请重新扫码'), t),
    },
  )

  void getdetail()
  return { code, data, reason, state, getdetail, disappear, scanCode: scanner.initNativeScan }
}

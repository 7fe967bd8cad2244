import { showError, type Translate } from '@/api'
import { dialogs, toast, usePage, withLoading } from '@/platform'
import { useScanner } from '@/scan'
import { stateOfCode } from './codeState'
import type { CodeService } from './codeService'
import { remind } from './useCodeCheck'
import { useShownCode } from './useShownCode'
import { useWriting } from './useWriting'

/** The page of one code: what it stands for, and its write-off. Only the code on the screen can be written off. */
export function useWriteOff(service: CodeService, t: Translate) {
  const { rename } = usePage()
  const shownCode = useShownCode(service, t)
  const { code, data, reason, state } = shownCode
  const write = useWriting(service, t, shownCode)

  /** Checks that the code can still be written off, because it may have been used or changed since it was shown. */
  async function isAsSeen(codeToWriteOff: string) {
    try {
      const codeState = await withLoading(t('LoadingText', '加载中...'), () => stateOfCode(service, codeToWriteOff, t))
      if (shownCode.wentThrough(codeToWriteOff)) return false
      if (codeState.state === 'open') {
        const isAccepted = !codeState.found || (await shownCode.seen.accepts(codeState.found, t('writeOff', '核销'), t))
        data.value = codeState.found ?? data.value
        return isAccepted
      }
      shownCode.show(codeState)
      if (codeState.state === 'refused') await remind(codeState.reason, t)
    } catch (error) {
      showError(error)
    }
    return false
  }

  async function isMeant() {
    const shop =
      service.shopName && (await withLoading(t('LoadingText', '加载中...'), service.shopName).catch(() => ''))
    return dialogs.confirm({
      title: shop ? t('writeOffIn', '在 {0} 核销', shop) : t('Tips', '提示'),
      content: [
        t('writeOffQuestion', '管理员核销后，该券码将失效，不可再次使用，确认是否核销？'),
        ...(service.isCoupon ? [t('notForTheTill', '收银台要用的券，不要在这里核销。')] : []),
      ].join('\n'),
      confirmText: t('Confirm', '确认'),
      cancelText: t('Cancel', '取消'),
    })
  }

  const scanner = useScanner(
    async (scan) => {
      await shownCode.ask(scan.code)
      rename({ code: scan.code })
    },
    {
      enableFeedback: false,
      onEmpty: () => void remind(t('PleaseScanCodeAgain', '请重新扫码'), t),
    },
  )

  void shownCode.ask()
  return {
    code,
    data,
    reason,
    state,
    getdetail: shownCode.ask,
    scanCode: scanner.initNativeScan,

    async disappear() {
      const codeToWriteOff = code.value
      if (state.value !== 'open') return
      if (!service.mayWriteOff()) return toast(t('NoPermission', '暂无权限'))
      if (
        !(await isMeant()) ||
        !(await isAsSeen(codeToWriteOff)) ||
        state.value !== 'open' ||
        code.value !== codeToWriteOff
      )
        return
      state.value = 'asking'
      const message = await withLoading(t('LoadingText', '加载中...'), () => write(codeToWriteOff))
      if (message) await remind(message, t)
    },
  }
}

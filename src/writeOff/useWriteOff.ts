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
  const shown = useShownCode(service, t)
  const { code, data, reason, state } = shown
  const write = useWriting(service, t, shown)

  /** Checks that the code can still be written off, because it may have been used or changed since it was shown. */
  async function isAsSeen(asked: string) {
    try {
      const now = await withLoading(t('LoadingText', '加载中...'), () => stateOfCode(service, asked, t))
      if (shown.wentThrough(asked)) return false
      if (now.state === 'open') {
        const holds = !now.found || (await shown.seen.accepts(now.found, t('writeOff', '核销'), t))
        data.value = now.found ?? data.value
        return holds
      }
      shown.show(now)
      if (now.state === 'refused') await remind(now.reason, t)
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
      await shown.ask(scan.code)
      rename({ code: scan.code })
    },
    {
      enableFeedback: false,
      onEmpty: () => void remind(t('PleaseScanCodeAgain', '请重新扫码'), t),
    },
  )

  void shown.ask()
  return {
    code,
    data,
    reason,
    state,
    getdetail: shown.ask,
    scanCode: scanner.initNativeScan,

    async disappear() {
      const asked = code.value
      if (state.value !== 'open') return
      if (!service.mayWriteOff()) return toast(t('NoPermission', '暂无权限'))
      if (!(await isMeant()) || !(await isAsSeen(asked)) || state.value !== 'open' || code.value !== asked) return
      state.value = 'asking'
      const words = await withLoading(t('LoadingText', '加载中...'), () => write(asked))
      if (words) await remind(words, t)
    },
  }
}

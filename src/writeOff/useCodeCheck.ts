import { showError, type Translate } from '@/api'
import { dialogs, usePage, withLoading } from '@/platform'
import { stateOfCode, type Asked } from './codeState'

/** Shows why a code doesn't count, in a dialog that can't be missed. */
export const remind = (content: string, t: Translate) =>
  dialogs.alert({ title: t('Tips', '提示'), content, confirmText: t('IKnow', '我知道了') })

/**
 * Looks up a code in several services until one of them knows it. For a known code the page with its details opens,
 * which also says when and where it was used. Otherwise the reason is shown.
 */
export function useCodeCheck(t: Translate) {
  const { stack, isShown } = usePage()

  async function find([service, ...others]: Asked[], code: string): Promise<{ reason: string; address?: string }> {
    const { state, reason, found, hasDetails } = await stateOfCode(service, code, t)
    if (state !== 'refused' || hasDetails) return { reason, address: service.details(code) }
    if (found || !others.length) return { reason }
    return find(others, code)
  }

  return async (services: Asked[], code: string) => {
    try {
      const { reason, address } = await withLoading(t('LoadingText', '加载中...'), () => find(services, code))
      // The user may have left the page meanwhile.
      if (!isShown.value) return
      if (address) await stack.open(address)
      else await remind(reason, t)
    } catch (error) {
      showError(error)
    }
  }
}

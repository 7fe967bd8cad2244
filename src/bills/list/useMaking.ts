import { showError, type Translate, type Text } from '@/api'
import { mayBeDone, refreshSet } from '@/changes'
import { dialogs, withLoading } from '@/platform'

/**
 * Makes bills from others. None can be made twice, since the first one uses up its source; but if there is no answer,
 * the user must know where to look.
 */
export function useMaking({ t }: { t: Translate }, targetName: Text, unanswered?: () => void) {
  /** Returns nothing if the bill wasn't made or the outcome is unknown: the user has seen a message. */
  return async function make<T>(work: () => Promise<T>): Promise<{ result: T } | undefined> {
    try {
      const result = await withLoading(t('TransferCenter', '流转中'), work)
      refreshSet()
      return { result }
    } catch (error) {
      showError(error)
      if (!mayBeDone(error)) return undefined
      unanswered?.()
      refreshSet()
      await dialogs.alert({
        title: t('Tips', '提示'),
        content: t(
          'circulationUnanswered',
          '没有收到流转结果，单据可能已经流转。再次流转前，请先到{0}中查看。',
          t(...targetName),
        ),
      })
      return undefined
    }
  }
}

import { showError, type Translate, type Text } from '@/api'
import { mayBeDone, refreshSet } from '@/changes'
import { dialogs, withLoading } from '@/platform'

/**
 * Makes bills of others. Nothing is made twice, since nothing is left then of what they are made of; but without an answer their
 * user must know where to look.
 */
export function useMaking({ t }: { t: Translate }, made: Text, unanswered?: () => void) {
  /** Answers nothing when it wasn't made, or nobody knows: the user has seen a message. */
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
          t(...made),
        ),
      })
      return undefined
    }
  }
}

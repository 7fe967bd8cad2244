import type { Translate } from '@/api'
import { refreshSet, useAttempt } from '@/changes'
import { dialogs } from '@/platform'
import type { Text } from '../billTexts'

/**
 * Bills that are made of others. Without an answer only their user can tell whether they are there: he hears where to look, and
 * nothing is made again while the request may still be at work.
 */
export function useMaking({ t }: { t: Translate }, made: Text) {
  let sources = ''
  const making = useAttempt<true, unknown>({
    name: () => `making:${made[0]}:${sources}`,
    find: async () => 'missing',
    t,
    texts: { doing: t('TransferCenter', '流转中'), open: t('noTransferResult', '没有收到流转结果') },
  })

  /** `of` names what it is made of. Answers nothing when it wasn't made: the user has been told. */
  return async function make<T>(of: unknown, work: () => Promise<T>): Promise<{ result: T } | undefined> {
    sources = JSON.stringify(of)
    const done = await making.run(() => true, work)
    if (done) refreshSet()
    if (done || !making.last()) return done as { result: T } | undefined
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

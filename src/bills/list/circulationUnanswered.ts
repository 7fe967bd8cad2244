import type { Translate } from '@/api'
import { refreshStatus } from '@/lists'
import { dialogs } from '@/platform'
import type { Text } from '../billTexts'

interface Page {
  t: Translate
  rows?: { refresh: () => unknown }
}

/** Nobody knows whether bills were circulated: shows the list as it is now, and among which bills to look before trying again. */
export async function circulationUnanswered({ t, rows }: Page, made: Text) {
  await rows?.refresh()
  // The list of what was to be made loads anew when it is seen: they may be there.
  refreshStatus.set(true)
  await dialogs.alert({
    title: t('Tips', '提示'),
    content: t(
      'circulationUnanswered',
      '没有收到流转结果，单据可能已经流转。再次流转前，请先到{0}中查看。',
      t(...made),
    ),
  })
}

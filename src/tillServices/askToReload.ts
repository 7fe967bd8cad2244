import type { Translate } from '@/api'
import { dialogs } from '@/platform'

let question: Promise<boolean> | undefined

/** Asks once, for all that has failed together, whether to load it again. */
export const askToReload = (t: Translate) =>
  (question ??= dialogs
    .confirm({ title: t('Tips', '提示'), content: t('LoadingFailedISReload', '有数据加载失败是否重新加载？') })
    .finally(() => (question = undefined)))

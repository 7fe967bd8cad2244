import type { Translate } from '@/api'
import { formatText } from '@/common'
import type { SelectRequest } from './kept'

/** What is to be chosen, in the user's language: the opener's own title is Chinese. */
export function titleOf({ title = '', titleLangKey }: SelectRequest, t: Translate) {
  const kind = titleLangKey && t(titleLangKey, '')
  const pattern = t('selectSomething', '')
  return kind && pattern ? formatText(pattern, kind) : title
}

import type { Translate } from '@/api'
import { formatText } from '@/common'
import type { SelectRequest } from './kept'

/** The title of the choice in the user's language, since the opener's own title is Chinese. */
export function titleOf({ title = '', titleLangKey }: SelectRequest, t: Translate) {
  const kind = titleLangKey && t(titleLangKey, '')
  const pattern = t('selectSomething', '')
  return kind && pattern ? formatText(pattern, kind) : title
}

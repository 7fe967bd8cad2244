import { formatText } from '@/common'
import type { Text } from '@/platform'
import { signInTexts } from './signInTexts'
import { needPack } from './languages'
import { readsChinese } from './ownTexts'
import { packText } from './packText'

export type { Text }
/** `t('Save', '保存')`, or `t(...text)` for a text as data. */
export type Translate = (...text: Text) => string

/** Returns the Chinese texts as they are in the code: for tests and rules that run without a pack. */
export const untranslated: Translate = (_key, ...text) => formatText(...text)

/**
 * A module's texts: `const t = useTexts('ShopTools')`, then `t('Save', '保存')`. They change on the screen as soon as
 * another language has been loaded. With several modules, the first one that has the text is used. Without a module:
 * the app's own texts, which need no sign-in.
 */
export function useTexts(...modules: string[]): Translate {
  if (!modules.length) {
    return (key, fallback, ...values) => formatText((!readsChinese() && signInTexts[key]) || fallback, ...values)
  }
  for (const module of modules) needPack(module)
  return (key, fallback, ...values) => {
    for (const module of modules) {
      const text = packText(module, key, '', ...values)
      if (text) return text
    }
    return formatText(fallback, ...values)
  }
}

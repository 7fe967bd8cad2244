import { formatText } from '@/common'
import { state } from '@/store'
import { signInTexts } from './signInTexts'
import { needPack } from './languages'
import { packText } from './packText'

export type Translate = (key: string, fallback: string, ...values: unknown[]) => string
/** A text as data: its key, the Chinese text, and what stands in its gaps. `t(...text)` reads it. */
export type Text = Parameters<Translate>

/** For rules that are tried without a pack: the texts as they stand in the code. */
export const untranslated: Translate = (_key, ...text) => formatText(...text)

/**
 * A module's texts: `const t = useTexts('ShopTools')`, then `t('Save', '保存')`. They change on the screen
 * as soon as another language has come. Of several modules the first that knows a text is
 * heard. Without a module: the app's own texts, which need no sign-in.
 */
export function useTexts(...modules: string[]): Translate {
  if (!modules.length) {
    return (key, fallback, ...values) =>
      formatText((state.appLanguage.startsWith('en') && signInTexts[key]) || fallback, ...values)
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

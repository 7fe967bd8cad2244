import { shallowRef } from 'vue'
import { state } from '@/store'

/** The texts of a language, by their keys. */
export type Pack = Record<string, string>

/** Whether the user reads the Chinese texts in the code, simplified or traditional. Everybody else reads the app's English. */
export const readsChinese = () => !state.appLanguage || state.appLanguage.startsWith('zh')

const english = shallowRef<Pack>()
let load: () => Promise<Pack> = async () => ({})
let loading: Promise<void> | undefined

/**
 * Sets how the app's English is loaded. `src/main.ts` calls this, because with an import here each new word would
 * rename nearly all built files.
 */
export const registerEnglish = (from: () => Promise<Pack>) => void (load = from)

/** Loads the app's English for users who need it. Without a network it is asked for again with the next pack. */
export async function needEnglish() {
  if (readsChinese() || english.value) return
  loading ??= load().then(
    (texts) => void (english.value = texts),
    () => void (loading = undefined),
  )
  await loading
}

const none: Pack = {}
/** The texts that no chain has in its packs, in the user's language. In Chinese they stand in the code. */
export const ownTexts = () => (!readsChinese() && english.value) || none

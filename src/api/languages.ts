import { storage } from '@/platform'
import { setData, state } from '@/store'
import { call } from './call'
import type { Pack } from './packText'

/** What the back end calls the language that the device or the user names. */
const backEndNames: Record<string, string> = { 'en-CN': 'en', 'zh-TW': 'zh-Hant' }

const loading = new Map<string, Promise<unknown>>()

/** Loads a module's texts into the state. A failure leaves the texts that are there. */
export async function GET_LANGUAGE_BY_URL(url: string): Promise<Pack | ''> {
  const languageName = backEndNames[state.appLanguage] ?? state.appLanguage
  const pack = await call.get<Pack | null>('basicPort', 'Language/GetLanguageTextsOfModule', { url, languageName }, { lastKnown: true, quiet: true })
  setData({ key: `${url}Language`, value: pack ?? {} })
  return pack ?? ''
}

/** Loads a module's texts unless they are there or on their way. */
export function needPack(url: string) {
  const pack = state[`${url}Language`] as Pack | undefined
  if (loading.has(url) || (pack && Object.keys(pack).length)) return
  const load = GET_LANGUAGE_BY_URL(url).catch(() => {})
  loading.set(url, load)
  void load.finally(() => loading.delete(url))
}

/** The back end's name for a device language, when it offers one. */
export function FIND_SYSTEM_LANGUAGE(code: string | undefined) {
  if (!code) return undefined
  return storage.get('systemLanguages')?.find((language) => language.languageNameApp.includes(code))?.languageName
}

/** The name under which a language is sent as the user's default. */
export function defaultLanguageName(locale: string) {
  const name = FIND_SYSTEM_LANGUAGE(locale) ?? locale
  return name === 'zh-CN' ? 'zh-Hans' : (backEndNames[name] ?? name)
}

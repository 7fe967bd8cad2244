import { device } from '@/platform'
import { kept, setData, state } from '@/store'
import { call } from './call'
import { config } from './environment'
import type { Pack } from './packText'

/** What the back end calls the language that the device or the user names. */
const backEndNames: Record<string, string> = { 'en-CN': 'en', 'zh-TW': 'zh-Hant', 'zh-CN': 'zh-Hans' }

/** What stands as `languageSelectKey` for "the device's language, whatever it is". */
export const followSystem = 'defaultSystem'

/** The modules whose texts have come in this run or are on their way, and in which language. */
const asked = new Map<string, string>()

/** The modules whose texts follow a change of language: these, and whatever else has been asked for. */
const modules = new Set(['HomePageAPP', 'BasicDataAPP', 'soldOrderApp', 'SmartVendingMachineAPP', 'ShopTools'])

/** Loads a module's texts into the state. A failure leaves the texts that are there. */
export async function GET_LANGUAGE_BY_URL(url: string): Promise<Pack | ''> {
  modules.add(url)
  const languageName = defaultLanguageName(state.appLanguage)
  asked.set(url, languageName)
  const query = { url, languageName }
  const take = (pack: Pack | null) => {
    // The user may have changed the language in the meantime.
    if (asked.get(url) === languageName) setData({ key: `${url}Language`, value: pack ?? {} })
  }
  try {
    const pack = await call.get<Pack | null>('basicPort', 'Language/GetLanguageTextsOfModule', query, {
      lastKnown: true,
      // Or each page would begin in Chinese.
      meanwhile: take,
      quiet: true,
    })
    take(pack)
    return pack ?? ''
  } catch (error) {
    if (asked.get(url) === languageName) asked.delete(url)
    throw error
  }
}

/** The app's language and its name, as it was last looked up: each row of a list asks for its texts. */
let known = { locale: '', name: '' }
function nameOfAppLanguage() {
  const locale = state.appLanguage
  if (known.locale !== locale) known = { locale, name: defaultLanguageName(locale) }
  return known.name
}

/** Loads a module's texts once in a language. Before a tenant is known there is nobody to ask. */
export function needPack(url: string) {
  if (asked.get(url) === nameOfAppLanguage() || !config().base.ip) return
  GET_LANGUAGE_BY_URL(url).catch(() => {})
}

/** Changes the language of the app; the texts on the screen follow as they come. */
export function setAppLanguage(locale: string) {
  kept.appLanguage.set(locale)
  setData({ key: 'appLanguage', value: locale })
  document.documentElement.lang = locale
  for (const module of [...modules]) void GET_LANGUAGE_BY_URL(module).catch(() => {})
}

interface Languages {
  items: { name: string; displayName: string; languageName?: string; languageNameApp?: string }[]
  defaultLanguageName: string
}

/** The languages that the back end offers. Which device languages each covers is remembered. */
export async function getSystemLanguages(options?: { quiet: boolean }) {
  const languages = await call.get<Languages>('basicPort', 'Language/GetLanguages', undefined, options)
  const covering = languages.items.flatMap(({ name, languageName = name, languageNameApp }) =>
    languageNameApp ? { languageName, languageNameApp } : [],
  )
  if (covering.length) kept.systemLanguages.set(covering)
  known.locale = ''
  // Texts that were asked for before may have been asked for under the device's name for their language.
  for (const url of [...asked.keys()]) needPack(url)
  return languages
}

/** The back end's name for a device language, when it offers one. */
export function FIND_SYSTEM_LANGUAGE(code: string | undefined) {
  if (!code) return undefined
  return kept.systemLanguages.get()?.find((language) => language.languageNameApp.includes(code))?.languageName
}

/** The back end's name for a language as the device or the user names it. */
export function defaultLanguageName(locale: string) {
  const name = FIND_SYSTEM_LANGUAGE(locale) ?? locale
  return backEndNames[name] ?? name
}

/** The language in which the app starts: the user's, or the device's until he chooses one. */
export function storedLanguage() {
  const chosen = kept.languageSelectKey.get() === followSystem ? undefined : kept.appLanguage.get()
  return chosen ?? defaultLanguageName(device.language)
}

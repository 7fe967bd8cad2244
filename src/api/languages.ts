import { device } from '@/platform'
import { kept, setData, state } from '@/store'
import { withLists } from './answer'
import type { Languages } from './assumed'
import { call } from './call'
import { config } from './environment'
import { needEnglish, type Pack } from './ownTexts'

/** The back end's names for languages that devices name differently. */
const backEndNames: Record<string, string> = { 'en-CN': 'en', 'zh-TW': 'zh-Hant', 'zh-CN': 'zh-Hans' }

/** The value of `languageSelectKey` that means "the device's language". */
export const followSystem = 'defaultSystem'

/** The modules whose texts are loaded or loading, and their language. */
const languageByModule = new Map<string, string>()

/** The modules that are loaded again when the language changes: these, and any that a page has used. */
const modules = new Set(['HomePageAPP', 'BasicDataAPP', 'soldOrderApp', 'SmartVendingMachineAPP', 'ShopTools'])

/** Loads a module's texts into the state. When that fails, the old texts stay. */
export async function GET_LANGUAGE_BY_URL(url: string): Promise<Pack | ''> {
  modules.add(url)
  void needEnglish()
  const languageName = defaultLanguageName(state.appLanguage)
  languageByModule.set(url, languageName)
  const query = { url, languageName }
  const storePack = (pack: Pack | null) => {
    // The user may have changed the language in the meantime.
    if (languageByModule.get(url) === languageName) setData({ key: `${url}Language`, value: pack ?? {} })
  }
  try {
    const pack = await call.get<Pack | null>('basicPort', 'Language/GetLanguageTextsOfModule', query, {
      lastKnown: true,
      // Without the stored copy each page would start in Chinese.
      meanwhile: storePack,
      quiet: true,
    })
    storePack(pack)
    return pack ?? ''
  } catch (error) {
    if (languageByModule.get(url) === languageName) languageByModule.delete(url)
    throw error
  }
}

/** Cached, since every row of a list looks up its texts. */
let cachedLanguage = { locale: '', name: '' }
function nameOfAppLanguage() {
  const locale = state.appLanguage
  if (cachedLanguage.locale !== locale) cachedLanguage = { locale, name: defaultLanguageName(locale) }
  return cachedLanguage.name
}

/** Loads a module's texts once for each language. Before the tenant is known there is no back end to ask. */
export function needPack(url: string) {
  if (languageByModule.get(url) === nameOfAppLanguage() || !config().base.ip) return
  GET_LANGUAGE_BY_URL(url).catch(() => {})
}

/** Changes the app's language; the texts on the screen change as they arrive. */
export function setAppLanguage(locale: string) {
  kept.appLanguage.set(locale)
  setData({ key: 'appLanguage', value: locale })
  document.documentElement.lang = locale
  for (const module of [...modules]) void GET_LANGUAGE_BY_URL(module).catch(() => {})
}

/** The languages that the back end offers. Also stores which device languages each of them covers. */
export async function getSystemLanguages(options?: { quiet: boolean }) {
  const languages = withLists(
    await call.get<Languages>('basicPort', 'Language/GetLanguages', undefined, options),
    'items',
  )
  const covering = languages.items.map(({ name, languageName, languageNameApp }) => ({
    languageName: languageName || name,
    languageNameApp: languageNameApp || name,
  }))
  if (covering.length) kept.systemLanguages.set(covering)
  cachedLanguage.locale = ''
  // Load texts again that were requested under the device's name for the language.
  for (const url of [...languageByModule.keys()]) needPack(url)
  return languages
}

/** Tells the back end which language the app shows, since its states and refusals come in the user's own. */
export async function sendLanguage({ items, defaultLanguageName: told }: Languages) {
  const name = defaultLanguageName(state.appLanguage)
  if (name !== told && items.some((offered) => offered.name === name))
    await call.post('basicPort', 'Language/SetDefaultLanguage', { name }, { quiet: true })
}

/** The back end's name for a device language, when it has one. */
export function FIND_SYSTEM_LANGUAGE(code: string | undefined) {
  if (!code) return undefined
  const offeredLanguages = kept.systemLanguages.get() ?? []
  const coveringLanguage = offeredLanguages.find((language) => language.languageNameApp.includes(code))
  if (coveringLanguage || backEndNames[code]) return coveringLanguage?.languageName
  // "en" also stands for "en-US" where nothing says which devices it is for.
  return offeredLanguages.find(({ languageName }) => code.startsWith(`${languageName}-`))?.languageName
}

/** The back end's name for a language, given by the device's or the user's name for it. */
export function defaultLanguageName(locale: string) {
  const name = FIND_SYSTEM_LANGUAGE(locale) ?? locale
  return backEndNames[name] ?? name
}

/** The language in which the app starts: the user's choice, else the device's. */
export function initialLanguage() {
  const chosen = kept.languageSelectKey.get() === followSystem ? undefined : kept.appLanguage.get()
  return chosen ?? defaultLanguageName(device.language)
}

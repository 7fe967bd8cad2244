import { storage } from '@/platform'
import { setData, state } from '@/store'
import { call } from './call'
import { config } from './environment'
import type { Pack } from './packText'

/** What the back end calls the language that the device or the user names. */
const backEndNames: Record<string, string> = { 'en-CN': 'en', 'zh-TW': 'zh-Hant', 'zh-CN': 'zh-Hans' }

/** Modules that have answered in this run, if only that the app's own Chinese texts hold, and those on their way. */
const asked = new Set<string>()

/** The modules whose texts follow a change of language: these, and whatever else has been asked for. */
const modules = new Set(['HomePageAPP', 'BasicDataAPP', 'soldOrderApp', 'SmartVendingMachineAPP', 'ShopTools'])

/** Loads a module's texts into the state. A failure leaves the texts that are there. */
export async function GET_LANGUAGE_BY_URL(url: string): Promise<Pack | ''> {
  modules.add(url)
  const language = state.appLanguage
  const query = { url, languageName: defaultLanguageName(language) }
  const pack = await call.get<Pack | null>('basicPort', 'Language/GetLanguageTextsOfModule', query, { lastKnown: true, quiet: true })
  // The user may have changed the language in the meantime.
  if (language === state.appLanguage) setData({ key: `${url}Language`, value: pack ?? {} })
  return pack ?? ''
}

/** Loads a module's texts once. Before a tenant is known there is nobody to ask. */
export function needPack(url: string) {
  if (asked.has(url) || !config().base.ip) return
  asked.add(url)
  GET_LANGUAGE_BY_URL(url).catch(() => asked.delete(url))
}

/** Changes the language of the app; the texts on the screen follow as they come. */
export function setAppLanguage(locale: string) {
  storage.set('appLanguage', locale)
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
  const covering = languages.items.flatMap(({ name, languageName = name, languageNameApp }) => (languageNameApp ? { languageName, languageNameApp } : []))
  if (covering.length) storage.set('systemLanguages', covering)
  return languages
}

/** The back end's name for a device language, when it offers one. */
export function FIND_SYSTEM_LANGUAGE(code: string | undefined) {
  if (!code) return undefined
  return storage.get('systemLanguages')?.find((language) => language.languageNameApp.includes(code))?.languageName
}

/** The back end's name for a language as the device or the user names it. */
export function defaultLanguageName(locale: string) {
  const name = FIND_SYSTEM_LANGUAGE(locale) ?? locale
  return backEndNames[name] ?? name
}

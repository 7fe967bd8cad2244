import { readdirSync, readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { service } from '../../service'

const folder = fileURLToPath(new URL('../../english/', import.meta.url))

/** One pack serves every module. `npm run texts` adds what the code asks for. */
const english = (): Record<string, string> =>
  Object.assign({}, ...readdirSync(folder).map((name) => JSON.parse(readFileSync(folder + name, 'utf8')) as object))

const names = [
  { name: 'zh-Hans', displayName: '简体中文', languageName: 'zh-Hans', languageNameApp: 'zh-CN,zh-Hans' },
  { name: 'zh-Hant', displayName: '繁體中文', languageName: 'zh-Hant', languageNameApp: 'zh-TW,zh-HK,zh-Hant' },
  { name: 'en', displayName: 'English', languageName: 'en', languageNameApp: 'en-US,en-GB,en' },
]

export default service(
  'everybody',
  {
    GetLanguages: ({ user }) => ({ items: names, defaultLanguageName: user?.language ?? 'zh-Hans' }),
    SetDefaultLanguage({ input, user }) {
      user.language = input.name
    },
    // Chinese needs no pack: the app's own texts are Chinese.
    GetLanguageTextsOfModule: ({ input }) => (input.languageName === 'en' ? english() : {}),
  },
  { open: ['GetLanguages', 'GetLanguageTextsOfModule'] },
)

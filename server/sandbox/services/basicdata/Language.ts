import { service } from '../../service'

const names = [
  { name: 'zh-Hans', displayName: '简体中文', languageName: 'zh-Hans', languageNameApp: 'zh-CN,zh-Hans' },
  { name: 'zh-Hant', displayName: '繁體中文', languageName: 'zh-Hant', languageNameApp: 'zh-TW,zh-HK,zh-Hant' },
  { name: 'en', displayName: 'English', languageName: 'en', languageNameApp: 'en-US,en-GB,en' },
]

export default service(
  {
    GetLanguages: ({ user }) => ({ items: names, defaultLanguageName: user?.language ?? 'zh-Hans' }),
    SetDefaultLanguage({ input, user }) {
      user.language = input.name
    },
    // Chinese needs no pack: the app's own texts are Chinese.
    GetLanguageTextsOfModule: async ({ input }) =>
      input.languageName === 'en' ? ((await import('../../world/english')).english[input.url] ?? {}) : {},
  },
  { open: ['GetLanguages', 'GetLanguageTextsOfModule'] },
)

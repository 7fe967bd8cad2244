/**
 * The answer of `Language/GetLanguages`. That `languageNameApp` comes along, the device languages that one covers, is
 * assumed: without it a device that speaks English begins in Chinese.
 */
export interface Languages {
  items: { name: string; displayName: string; languageName?: string; languageNameApp?: string }[]
  defaultLanguageName: string
}

/**
 * The answer of `Language/GetLanguages`. We assume that each language names the device languages it covers, in `languageNameApp`:
 * without it a device that speaks English begins in Chinese.
 */
export interface Languages {
  items: { name: string; displayName: string; languageName?: string; languageNameApp?: string }[]
  defaultLanguageName: string
}

/**
 * The answer of `Language/GetLanguages`. We assume that each language names the device languages it covers, in `languageNameApp`:
 * without it a device that speaks English begins in Chinese.
 */
export interface Languages {
  items: { name: string; displayName: string; languageName?: string; languageNameApp?: string }[]
  defaultLanguageName: string
}

/*
 * Lists of bills are asked for with the user's organisation. We assume that its number also finds what the companies below it have:
 * otherwise a head office above several companies has empty lists until somebody chooses one of them.
 */

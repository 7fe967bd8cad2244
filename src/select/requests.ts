import type { Text, Translate } from '@/api'
import type { SelectRequest, SelectRow } from './kept'

/* The usual requests to the select page, based on recordTypes.ts. */

type More = Partial<SelectRequest>

export const ouRequest = (key: string, more?: More): SelectRequest => ({ key, control: 'ou', ...more })

/** An organisation as one that was chosen in a list, or in a tree. */
export const ouRow = (id: number | string, ouName: string): SelectRow => ({
  id,
  ouName,
  key: id,
  name: ouName,
})

/** Whose warehouses are offered: those of one organisation, of several, or with an empty list all that the user may see. */
type Whose = { OuId: unknown } | { OuIdList: unknown }
/** `RouteName` is the page whose rights apply. */
export const stockRequest = (key: string, params: Whose & Record<string, unknown>, more?: More): SelectRequest => ({
  key,
  control: 'stock',
  params: { OuId: '', Status: 1, OuIdList: '', ...params },
  ...more,
})

export const logisticsRequest = (key: string, Url: string, ouId: number | ''): SelectRequest => ({
  key,
  control: 'logistics',
  title: '选公司',
  titleLangKey: 'IsCompany',
  params: { Status: 1, Url, OuId: ouId ? [ouId] : '' },
})

/** A few choices of the app itself, in the user's language. */
export const textsRequest = (title: Text, choices: Record<number, Text>, t: Translate): SelectRequest => ({
  key: '',
  title: t(...title),
  options: Object.entries(choices).map(([id, text]) => ({ id: Number(id), name: t(...text) })),
  rightProp: 'name',
})

/** The one that was chosen; nothing where a record has none yet. */
export function chosenText(choices: Record<number, Text>, id: unknown, t: Translate) {
  const text = id === '' || id == null ? undefined : choices[Number(id)]
  return text ? t(...text) : ''
}

export const dictRequest = (key: string, title: string, dictName: string): SelectRequest => ({
  key,
  control: 'dict',
  title,
  params: { dictName },
})

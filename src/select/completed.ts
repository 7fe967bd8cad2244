import type { SelectRequest, SelectRow } from './kept'
import { recordType, urlOf } from './recordTypes'

export type FullRequest = SelectRequest &
  Required<Pick<SelectRequest, 'immediateChoose' | 'multiple' | 'selectKey' | 'params'>>

/** The opener's request over what is known of its kind of record, over the defaults. */
export function completed(request: SelectRequest): FullRequest {
  const type = recordType(request.control)
  const known: Partial<SelectRequest> | undefined = type && {
    title: type.title,
    titleLangKey: type.titleLangKey,
    type: type.ask,
    url: urlOf(type),
    leftProp: type.code,
    rightProp: type.name,
    queryKey: type.queryKey,
    selectKey: type.id,
  }
  const full = {
    immediateChoose: true,
    multiple: false,
    selectKey: 'id',
    ...known,
    ...request,
    params: { ...type?.params, ...request.params },
  }
  const [chosen] = (!full.multiple && full.ticked) || []
  return { ...(chosen && { selected: { prop: full.selectKey, value: chosen[full.selectKey] } }), ...full }
}

/** How the row is found whose id a field holds, or whose name. */
export function selectedIn(request: SelectRequest, value: unknown, isName: boolean) {
  const { selectKey, leftProp = '', rightProp = leftProp } = completed(request)
  return { prop: isName ? rightProp : selectKey, value }
}
/** By its text: one page holds an id as a number, the other as a text. */
export const isSelected = ({ selected }: SelectRequest, row: SelectRow) =>
  !!selected && row[selected.prop] != null && String(row[selected.prop]) === String(selected.value)

/** Rows that the opener has brought; nothing where the back end is asked for them. */
export function givenRows({ defaultStocks, type, options }: SelectRequest): SelectRow[] | undefined {
  if (defaultStocks?.length) return defaultStocks
  return type ? undefined : options
}

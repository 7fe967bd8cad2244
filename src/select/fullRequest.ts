import type { SelectRequest, SelectRow } from './kept'
import { recordType, urlOf } from './recordTypes'

export type FullRequest = SelectRequest &
  Required<Pick<SelectRequest, 'immediateChoose' | 'multiple' | 'selectKey' | 'params'>>

/** Completes the opener's request with the defaults of its kind of record. */
export function completed(request: SelectRequest): FullRequest {
  const type = recordType(request.control)
  const typeDefaults: Partial<SelectRequest> | undefined = type && {
    title: type.title,
    titleLangKey: type.titleLangKey,
    type: type.httpMethod,
    url: urlOf(type),
    leftProp: type.code,
    rightProp: type.name,
    queryKey: type.queryKey,
    selectKey: type.id,
    defaultStocks: type.rows,
  }
  const fullRequest = {
    immediateChoose: true,
    multiple: false,
    selectKey: 'id',
    ...typeDefaults,
    ...request,
    params: { ...type?.params, ...request.params },
  }
  const [chosen] = (!fullRequest.multiple && fullRequest.ticked) || []
  return {
    ...(chosen && { selected: { prop: fullRequest.selectKey, value: chosen[fullRequest.selectKey] } }),
    ...fullRequest,
  }
}

/** Finds the row whose id, or name, a field contains. */
export function selectedIn(request: SelectRequest, value: unknown, isName: boolean) {
  const { selectKey, leftProp = '', rightProp = leftProp } = completed(request)
  return { prop: isName ? rightProp : selectKey, value }
}
/** Compared as texts: an id may be a number on one page and a text on the other. */
export const isSelected = ({ selected }: SelectRequest, row: SelectRow) =>
  !!selected && row[selected.prop] != null && String(row[selected.prop]) === String(selected.value)

/** The rows that the opener has passed; undefined when the back end has to be asked. */
export function givenRows({ defaultStocks, type, options }: SelectRequest) {
  const rows = defaultStocks?.length ? defaultStocks : type ? undefined : options
  return rows as SelectRow[] | undefined
}

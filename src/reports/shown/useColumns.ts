import { computed, shallowReactive } from 'vue'
import type { Text, Translate } from '@/api'
import type { TableColumn } from '@/components'
import { usePage } from '@/platform'
import { askedColumns, chosenColumns } from './columnChoices'

/** A column as data. Its title is translated when it is shown. */
export type ReportColumn<Row> = Omit<TableColumn<Row>, 'text'> & {
  text: Text
  /** The unit of its amounts, shown after the title. */ unit?: Text
}
/** The columns that a user has frozen and hidden: by the name of the set and the keys of its columns. */
export type ColumnsKept = Record<string, Record<string, { frozen?: boolean; hidden?: boolean }>>
/** The columns of one table, under a name that is unique within its page. */
export interface ColumnSet<Row> {
  name: string
  columns: ReportColumn<Row>[]
  /** The columns that the user has frozen or hidden, for pages that remove the table and show it again. Must be reactive. */
  columnsKept?: ColumnsKept
}

/** The columns of a table with the user's frozen and hidden ones. Lasts as long as the page. */
export function useColumns<Row>(t: Translate, set: () => ColumnSet<Row>) {
  const page = usePage()
  const columnChoices = set().columnsKept ?? shallowReactive<ColumnsKept>({})
  /** Where no column is marked, the first one is frozen, since it names the row. */
  const freezesFirst = () => !set().columns.some(({ frozen }) => frozen !== undefined)
  const columns = computed(() =>
    set().columns.map((column, index): TableColumn<Row> => ({
      ...column,
      text: t(...column.text) + (column.unit ? `(${t(...column.unit)})` : ''),
      frozen: column.frozen ?? (!index && freezesFirst()),
      ...columnChoices[set().name]?.[column.key],
    })),
  )
  page.onShow(() =>
    chosenColumns.take(({ key, Column }) => {
      columnChoices[key] = Object.fromEntries(
        Column.map(({ prop, freeze, hidden }) => [prop, { frozen: !!freeze, hidden: !!hidden }]),
      )
    }),
  )
  return {
    columns,
    openSettings() {
      const Column = columns.value.map(({ key, text, frozen, hidden }) => ({
        prop: key,
        label: text,
        freeze: !!frozen,
        hidden: !!hidden,
      }))
      return page.openWith(askedColumns, { key: set().name, Column }, '/pages/BIreport/POSBi/BasePages/setTable')
    },
  }
}

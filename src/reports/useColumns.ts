import { computed, shallowReactive } from 'vue'
import type { Text, Translate } from '@/api'
import type { TableColumn } from '@/components'
import { usePage } from '@/platform'
import { askedColumns, chosenColumns } from './columnChoices'

/** A column as data. Its text is read when it is shown. */
export type ReportColumn<Row> = Omit<TableColumn<Row>, 'text'> & {
  text: Text
  /** In what the row's amounts are, behind the text. */ unit?: Text
}
/** What a user has frozen and hidden: by the name of the set and the keys of its columns. */
export type ColumnsKept = Record<string, Record<string, { frozen?: boolean; hidden?: boolean }>>
/** The columns of one table, by a name that its page alone has to know. */
export interface ColumnSet<Row> {
  name: string
  columns: ReportColumn<Row>[]
  /** Reactive, of a page that takes the table away and brings it back. */
  kept?: ColumnsKept
}

/** The columns of the table that a page shows, as its user has frozen and hidden them. They stay so while the page lives. */
export function useColumns<Row>(t: Translate, set: () => ColumnSet<Row>) {
  const page = usePage()
  const chosen = set().kept ?? shallowReactive<ColumnsKept>({})
  /** Where no column is marked, the first one stays in sight: it says whose figures they are. */
  const staysFirst = () => !set().columns.some(({ frozen }) => frozen !== undefined)
  const columns = computed(() =>
    set().columns.map((column, index): TableColumn<Row> => ({
      ...column,
      text: t(...column.text) + (column.unit ? `(${t(...column.unit)})` : ''),
      frozen: column.frozen ?? (!index && staysFirst()),
      ...chosen[set().name]?.[column.key],
    })),
  )
  page.onShow(() =>
    chosenColumns.take(({ key, Column }) => {
      chosen[key] = Object.fromEntries(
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

import { stored } from '@/platform'

/** Passes a table's columns to the page that freezes and hides them, and back. */
export interface ColumnChoices {
  /** The name of the set within the page that opened it. */
  key: string
  Column: { prop: string; label: string; freeze: boolean; hidden: boolean }[]
}

export const askedColumns = stored<ColumnChoices>('setingTableTable', { in: 'session', until: 'signOut' })
export const chosenColumns = stored<ColumnChoices>('setTableData', { in: 'session', until: 'signOut' })

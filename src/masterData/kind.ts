import type { Text } from '@/api'
import type { ListKind } from '@/lists'

/** The fields in the question of every list of master data: the organisation it begins with, and the order. */
export interface MasterQuery extends Ordered {
  ouName: string
}
export interface Ordered {
  sorting: string
}

/** An action on several records at once, beside deleting them. */
export interface ListAction<Row> {
  text: Text
  /** The method of the records' service. */
  method: string
  /** The question before the action. */
  question: Text
  doneText: Text
  /** Why it can't be done with all of these. */
  faultOf?: (rows: Row[]) => Text | undefined
}

/** A list of master data: how it differs from the others. */
export interface MasterListKind<Q extends Ordered, Row extends object> extends Pick<
  ListKind<Q, Row>,
  'query' | 'sentFields' | 'filters' | 'orders' | 'ask' | 'pageSize' | 'open'
> {
  /** The records' service, and its method that lists them. */
  manager: string
  method: string
  /** The menu entry by which the back end knows these records; empty where no rule makes their codes. */
  routeName: string
  /** The folder and name of the record's page. Lists without such a page may still have `open`. */
  record?: string
  /** The field with the name of a row. */
  nameField: keyof Row & string
  /** The field that takes the search text. */
  searchField: keyof Q & string
  /** The field that takes the tab: 1 enabled, 0 disabled. */
  statusField?: string
  /** The question before a deletion. */
  sureDelete: Text
  /** Asked when the user taps the button: may these be deleted? Shows the user why not. */
  mayDelete?: () => Promise<boolean>
  /** The body of a deletion, if not the `id` and `ouId` of each. */
  deleted?: (rows: Row[]) => object
  actions?: ListAction<Row>[]
}

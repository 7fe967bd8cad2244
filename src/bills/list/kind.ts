import type { Text } from '@/api'
import type { Filter as ListFilter, List, ListKind } from '@/lists'

export interface ListedBill {
  id: number
}

/** A row of the filter sheet; "status" offers the states of a bill. */
export type Filter<Q> = ListFilter<Q> | { kind: 'status'; label: Text; field: keyof Q }

export interface BillListKind<Q extends object, Row extends ListedBill, Totals = unknown, Reply = unknown> extends Omit<
  ListKind<Q, Row, Totals, Reply>,
  'filters' | 'check'
> {
  url: string
  tabs: NonNullable<ListKind<Q, Row>['tabs']>
  search: NonNullable<ListKind<Q, Row>['search']>
  filters: Filter<Q>[]
  /** A remark is only looked for within 30 days: between these dates, which the message names. */
  remarkSpan?: { remark: keyof Q; from: keyof Q; to: keyof Q; dateName: Text }
  detail: NonNullable<ListKind<Q, Row>['detail']>
}

/** Made by `useBillList`. */
export type BillList<Q extends object = object, Row extends ListedBill = ListedBill, Totals = unknown> = List<
  Q,
  Row,
  Totals
>

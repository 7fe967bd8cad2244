import type { ListKind } from '@/lists'
import { hasPage } from '@/platform'
import type { MasterListKind, Ordered } from './kind'

/** The list of a kind of master data. "+" and a tap on a row open the record's page, if there is one. */
export function masterList<Q extends Ordered, Row extends object>({
  manager,
  method,
  record,
  searchField,
  statusField = 'status',
  pageSize = 20,
  ...kind
}: MasterListKind<Q, Row>): ListKind<Q, Row> {
  const withStatus = (status: number) => ({ [statusField]: status }) as Partial<Q>
  return {
    texts: 'BasicDataAPP',
    service: 'basicPort',
    url: `${manager}/${method}`,
    pageSize,
    open: kind.open,
    query: kind.query,
    ask: kind.ask,
    sentFields: kind.sentFields,
    filters: kind.filters,
    orders: kind.orders,
    search: [{ field: searchField, text: ['multiStoreDispatchStep4_6', '名称/编码'] }],
    tabs: [
      { text: ['all', '全部'], fields: {} },
      { text: ['Enable', '启用'], fields: withStatus(1) },
      { text: ['Disable', '停用'], fields: withStatus(0) },
    ],
    ...(record &&
      hasPage(record) && {
        detail: (id) => (id ? `${record}?id=${id}` : record),
        add: { ways: () => [{ text: ['Add', '新增'], address: record }] },
      }),
  }
}

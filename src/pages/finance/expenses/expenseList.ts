import { serviceUrl } from '@/api'
import { serverTime } from '@/common'
import { monthFilters, monthTabs, needsShop } from '@/finance'
import type { ListKind } from '@/lists'
import { monthQuery, type ExpenseBill, type ExpenseQuery } from './bill'

const [ouFilter, shopFilter] = monthFilters<ExpenseQuery>()

/** The expenses of a shop's month: one bill, or none yet. */
export const expenseList: ListKind<ExpenseQuery, ExpenseBill> = {
  pageKey: 'shopExpense',
  texts: 'Financial',
  service: 'settlementPort',
  url: 'ShopExpense/GetList',
  isOfShop: true,
  query({ ouId, ouName, shop: ownShop }) {
    const now = serverTime()
    return monthQuery({
      ouIds: [ouId],
      ouName,
      ...(ownShop && { shopIds: [ownShop.id], shopName: ownShop.name }),
      year: String(now.getFullYear()),
      month: now.getMonth() + 1,
    })
  },
  tabs: monthTabs<ExpenseQuery>(1),
  // The month in which the page is opened.
  get firstTab() {
    return serverTime().getMonth()
  },
  sentFields: ({ shopOuId: _ofShop, ...query }) => query,
  needs: needsShop,
  filters: [
    ouFilter,
    {
      ...shopFilter,
      take: async (rows, ...more) => ({
        ...(await shopFilter.take(rows, ...more)),
        shopOuId: Number(rows[0].ouId) || undefined,
      }),
    },
    {
      kind: 'pick',
      key: 'status',
      label: ['auditStatu', '审核状态'],
      ids: 'status',
      names: 'statusName',
      request: (_query, { t }) => ({
        key: 'status',
        title: t('auditStatu', '审核状态'),
        leftProp: 'itemCode',
        rightProp: 'itemName',
        type: 'get',
        selectKey: 'itemValue',
        multiple: true,
        params: { dictName: 'OrderStatus' },
        url: serviceUrl('basicPort', 'DataDictionary/GetDictItem'),
      }),
      take: (rows) => ({
        status: rows.map(({ itemValue }) => Number(itemValue)),
        statusName: rows.map(({ itemName }) => itemName).join(),
      }),
    },
    { kind: 'text', field: 'billCode', label: ['billCode', '单据编号'] },
  ],
  empty: ['noExpenses', '这个月还没有登记费用'],
}

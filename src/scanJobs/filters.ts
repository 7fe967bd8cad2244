import { call, showError, type Text } from '@/api'
import type { PickFilter } from '@/lists'
import { ouRequest, stockRequest } from '@/select'
import type { ListQuery } from './kind'

type Pick = PickFilter<ListQuery>

interface EmployeeStock {
  stockId?: number
  stockId_StockName?: string
  stockName?: string
}

/** The warehouses that the user works for. */
export async function ownStocks() {
  const employee = await call.get<{ employeeStocks?: EmployeeStock[] | null } | null>(
    'basicPort',
    'EmployeeManagement/GetLoginUserEmployeeDto',
    {},
    { lastKnown: true },
  )
  return (employee?.employeeStocks ?? [])
    .filter(({ stockId }) => stockId)
    .map(({ stockId, stockId_StockName, stockName }) => ({
      id: Number(stockId),
      stockName: stockId_StockName || stockName || '',
    }))
}

/** Warehouses that the user works for: several, or one. */
export const stockPick = (id: string, name: string, label: Text, multiple = true): Pick => ({
  kind: 'pick',
  key: id,
  label,
  ids: id,
  names: name,
  async request(_query, { defaultStocks }) {
    // The list requests them when it opens. Until they arrive, the warehouses of all users would be offered.
    const own = defaultStocks.length ? defaultStocks : await ownStocks().catch(showError)
    const rules = { multiple, defaultStocks: own ?? [], contactControl: true }
    return own ? stockRequest(id, { OuIdList: [], containOoss: 1 }, rules) : undefined
  },
  take: (rows) => ({
    [id]: multiple ? rows.map((row) => row.id) : rows[0].id,
    [name]: rows.map((row) => row.stockName).join('、'),
  }),
})

export const customerPick: Pick = {
  kind: 'pick',
  key: 'customer',
  label: ['Client', '客户'],
  ids: 'customerId',
  names: 'customerName',
  request: () => ({ key: 'customer', control: 'contact', params: { status: 1 } }),
  take: ([row]) => ({ customerId: row.id, customerName: row.contactName }),
}

export const supplierPick: Pick = {
  kind: 'pick',
  key: 'supplier',
  label: ['isSupplierBool', '供应商'],
  ids: 'supplierId',
  names: 'supplierName',
  request: () => ({ key: 'supplier', control: 'supplier' }),
  take: ([row]) => ({ supplierId: [row.id], supplierName: row.contactName }),
}

/** The organisation that buys from a supplier, for some shops another one. */
export const buyerPick: Pick = {
  kind: 'pick',
  key: 'buyer',
  label: ['purchaseOuName', '采购组织'],
  ids: 'purchaseOuId',
  names: 'purchaseOuName',
  isOwnWhenEmpty: () => true,
  request: () => ouRequest('buyer', { multiple: true }),
  take: (rows) => ({
    purchaseOuId: rows.map((row) => row.id),
    purchaseOuName: rows.map((row) => row.ouName).join('、'),
  }),
}

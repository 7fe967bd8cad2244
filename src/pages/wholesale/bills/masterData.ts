import { call, remember, rowsFrom, ServerError, type Parameters } from '@/api'
import { getExrateValue } from '@/bills/header'
import { dialogs } from '@/platform'
import type { Address, SaleHeader } from './saleHeader'

/** How many base units one unit is, where its product doesn't say. */
export const GET_FACTOR = remember(async (id: number) => {
  const [row] = rowsFrom<{ factor: number }>(
    await call.post('basicPort', 'ProductUnitManagement/GetBasProductUnitFactor', { ids: [id], unitType: 1 }),
  )
  return row?.factor
})

/** The unit in which a product is sold wholesale, and how many base units that is, if it says so: cartons of other goods hold more or fewer. */
export const GET_UNIT = remember(async (id: number) => {
  const { multiUnitEnabled, unitId, productName } = await call.get<{
    multiUnitEnabled: unknown
    unitId: number
    productName?: string
  }>('basicPort', 'ProductManagement/Get', { id })
  if (!multiUnitEnabled) return { unitId, factor: 1 }
  const units = rowsFrom<{ unitId: number; unitName?: string; factor?: number; isDefaultWhole: boolean }>(
    await call.get('basicPort', 'ProductUnitManagement/GetProductUnitList', { productID: id, unitID: unitId }),
  )
  const unit = units.find(({ isDefaultWhole }) => isDefaultWhole)
  if (!unit) throw new ServerError(['goodsWithoutUnit', '商品 {0} 未设置默认批发单位, 请先维护！', productName ?? ''])
  return { unitId: unit.unitId, unitName: unit.unitName, factor: unit.factor }
})

/** In percent. Two customers may pay different taxes for the same goods. */
export const GET_TAX_RATE = remember(async ({ productId, customerId }: { productId: number; customerId: number }) => {
  const asked = { contactId: customerId, productIds: [productId], type: 1 }
  const [row] = rowsFrom<{ taxRate: number }>(
    await call.post('basicPort', 'ContactSupplierManagement/GetTaxRate', asked),
  )
  return row?.taxRate ?? 0
})

interface Organisation {
  baseCurrencyId?: number
  basBusiness?: { stmOuId?: number; stmOuId_OuName?: string }
}
const organisation = remember((Id: number) => call.get<Organisation>('basicPort', 'OuManagement/Get', { Id }))

/** The organisation that keeps a sales organisation's books, and the exchange rate of the bill's currency there. */
export async function GET_FINANCE_OU_BY_SALE_OU(header: SaleHeader): Promise<Partial<SaleHeader>> {
  const { basBusiness } = await organisation(header.saleOuId)
  const fields = {
    financeOuId: basBusiness?.stmOuId || ('' as const),
    financeOuName: basBusiness?.stmOuId_OuName ?? '',
  }
  return { ...fields, ...(await rateOf({ ...header, ...fields })) }
}

async function rateOf(header: SaleHeader): Promise<Partial<SaleHeader>> {
  const asked = { ...header }
  await getExrateValue(asked)
  const { targetCurrencyId, exrateValue, exrateModeId } = asked
  return { targetCurrencyId, exrateValue, exrateModeId }
}

interface CustomerRecord {
  contact_MainTable: {
    ouId?: number
    customTaxComputationMode: number
    customPriceMode: number
    customPaymentTermId?: number
    customPaymentTermName?: string
  }
  contactBanks_ChildTable?:
    | {
        isDefault?: unknown
        pirceDecimal: number
        amountDecimal: number
        amountComputationMode: number
        settlementCurrencyId: number
      }[]
    | null
  contactAddresses_ChildTable?: Address[] | null
}
const askForCustomer = (Id: number) =>
  call.get<CustomerRecord>('basicPort', 'ContactCustomerManagement/GetContactDetail', { Id })
/** Asked once for each customer: their terms seldom change. */
export const getCustomerData = remember(askForCustomer)

/** A customer's addresses, asked for each time: somebody may just have added one. */
export const customerAddresses = async (id: number) => (await askForCustomer(id)).contactAddresses_ChildTable ?? []

/** The addresses of a warehouse, with the field names of customers' addresses. */
export async function stockAddresses(StockId: unknown): Promise<Address[]> {
  const stockDetails = await call.get<{ basStockAddressBasic?: Address[] }>(
    'basicPort',
    'StockManagement/GetStockDetailsById',
    { StockId, SkipCount: 0, maxResultCount: 999999 },
  )
  return (stockDetails?.basStockAddressBasic ?? []).map((address) => ({
    ...address,
    phone: address.moblie || address.phone,
    logisticsId: address.logisticsCompanyId || address.logisticsId,
    logisticsName: address.logisticsCompanyName || address.logisticsName,
  }))
}

/** The row that is marked as the usual one, else the first. */
export const usual = <R extends { isDefault?: unknown }>(rows?: R[] | null) =>
  rows?.find(({ isDefault }) => isDefault) ?? rows?.[0]

/** The currency in which a customer pays, by the header's modes. Nothing if it is unknown: the user has seen why. */
export async function currencyOf(header: SaleHeader): Promise<Partial<SaleHeader> | undefined> {
  const { contact_MainTable: main, contactBanks_ChildTable } = await getCustomerData(Number(header.customerId))
  const bank = usual(contactBanks_ChildTable)
  const isOurs = !Number(header.amountComputationModeId) || Number(header.priceModeId) === 12
  const currencyId = isOurs ? main.ouId && (await organisation(main.ouId)).baseCurrencyId : bank?.settlementCurrencyId
  if (!isOurs && !bank) {
    await dialogs.alert({ title: '提示', content: '客户未设置默认银行, 请先维护！' })
    return undefined
  }
  const fields = currencyId ? { currencyId } : {}
  return { ...fields, ...(await rateOf({ ...header, ...fields })) }
}

/** The number of decimals, or nothing where none is set. */
const placesOf = (value?: string) => (value ? Number(value) : undefined)

/**
 * The fields that a bill takes over from its customer; nothing when the customer can't be sold to, and the user has seen
 * why.
 */
export async function GET_CUSTOMER_DATA(
  header: SaleHeader,
  { Sys0004, Sys0006 }: Parameters,
): Promise<{ fields: Partial<SaleHeader>; address: Address } | undefined> {
  const customerId = Number(header.customerId)
  const { contact_MainTable: main, contactBanks_ChildTable } = await getCustomerData(customerId)
  const bank = usual(contactBanks_ChildTable)
  const fields: Partial<SaleHeader> = {
    taxComputationModeId: main.customTaxComputationMode,
    priceModeId: main.customPriceMode || 11,
    ...(main.customPaymentTermId && {
      paymentTermId: main.customPaymentTermId,
      paymentTermName: main.customPaymentTermName,
    }),
    setPriceDecimalPlaces: bank?.pirceDecimal ?? placesOf(Sys0004),
    setAmountDecimalPlaces: bank?.amountDecimal ?? placesOf(Sys0006),
    ...(bank && { amountComputationModeId: bank.amountComputationMode }),
  }
  const currency = await currencyOf({ ...header, ...fields })
  return currency && { fields: { ...fields, ...currency }, address: usual(await customerAddresses(customerId)) ?? {} }
}

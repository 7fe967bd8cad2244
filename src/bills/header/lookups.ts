import { call, GET_SYSTEM_PARAM, showError, rowsFrom, withLists } from '@/api'
import { serverTime } from '@/common'
import { dialogs } from '@/platform'
import type { Option } from '@/records'

export type { Option }

/** The items of each dictionary, by its name. */
export async function getListByDicts(names: string[]): Promise<Record<string, Option[]>> {
  if (!names.length) return {}
  try {
    return withLists(
      (await call.post<Record<string, Option[]> | null>('basicPort', 'DataDictionary/GetDictDataItemsByKeys', names)) ??
        {},
      ...names,
    )
  } catch (error) {
    showError(error)
    throw error
  }
}

interface ExrateHeader {
  financeOuId?: number | ''
  saleOuId?: number | ''
  currencyId?: number | ''
  targetCurrencyId?: number
  exrateValue?: number | ''
  exrateModeId?: number
}

/** Fills the rate from the bill's currency to that of the finance organisation. A page may hold `exrateModeId` itself. */
export async function getExrateValue(header: ExrateHeader, holder: { exrateModeId?: number } = header) {
  if (!header.financeOuId || !header.currencyId) return
  const { baseCurrencyId } = await call.get<{ baseCurrencyId: number }>('basicPort', 'OuManagement/Get', {
    Id: header.financeOuId,
  })
  if (header.targetCurrencyId === 0) header.targetCurrencyId = baseCurrencyId
  const rate = await call.get<{ exrateValue: number; exrateModeId: number } | null>(
    'basicPort',
    'CurrencyExrate/GetCurrencyExrateByOuId',
    {
      sourceCurrencyId: header.currencyId,
      targetCurrencyId: baseCurrencyId,
      ouId: header.saleOuId,
      date: serverTime().toISOString(),
    },
  )
  // Few chains define a rate from a currency to itself.
  const isOwn = Number(header.currencyId) === Number(baseCurrencyId)
  header.exrateValue = rate?.exrateValue ?? (isOwn ? 1 : '')
  if (rate) holder.exrateModeId = rate.exrateModeId
  else if (isOwn) return
  else await dialogs.alert({ title: '提示', content: '所选货币未设置汇率，必须设置汇率才能保存单据' })
}

interface PriceHeader {
  saleOuId: number | ''
  customerId: number | ''
  currencyId: number | ''
  taxComputationModeId: number | ''
}

/** The organisation's prices for these products, as the market service gives them. */
export const getOrgTaxPrice = (newestPriceProductDto: object[], header: PriceHeader) =>
  call.post<Record<string, unknown>[]>('mcOuPrice', 'Price/GetNewRetailAndWholePrice', {
    ouId: header.saleOuId,
    seachProductType: 0,
    contactId: header.customerId,
    currencyId: header.currencyId,
    taxComputationModeId: header.taxComputationModeId,
    secondaryCustomerMarkup: 1,
    newestPriceProductDto,
  })

interface FinanceClass {
  id: number
  code: string
  name: string
}

/** The finance class that the organisation's settings name, if they name one. */
export async function getDefaultFinanceClass(ouId: number) {
  const { Sale0004 = '', Sale0009 } = await GET_SYSTEM_PARAM({ ouId })
  if (Sale0009 !== '1') return undefined
  const code = Sale0004.trim()
  const classes = rowsFrom<FinanceClass>(
    await call.get('basicPort', 'FinanceClass/GetFinanceClasssForBasPara', {
      ouId,
      precisionKey: code,
      skipCount: 0,
      maxResultCount: 999999,
    }),
  )
  const found = classes.find((item) => item.code.trim().toLowerCase() === code.toLowerCase())
  return found && { id: found.id, name: found.name }
}

import { call, ReportedError, type Parameters } from '@/api'
import { orNothing } from '@/changes'
import { GetDateTime, serverTime } from '@/common'
import type { PurchaseHeader } from './kind'
import { isConsigning, supplierAddress, supplierDefaults, type SupplierContact } from './supplierDefaults'

interface Currency {
  id: number
  currencyName: string
}
const currencyWith = (id: number) =>
  call.get<Currency>('basicPort', `CurrencyManagement/Get?Id=${id}`, undefined, { quiet: true })

interface Organisation {
  baseCurrencyId: number
  basBusiness?: { stmOuId?: number }
}
const organisation = (id: number | '') =>
  call.get<Organisation>('basicPort', 'OuManagement/Get', { id }, { quiet: true })

/** The exchange rate from a bill's currency to the organisation's own. Empty if no rate is defined. */
async function rateOf(currencyId: number, baseCurrencyId: number, ouId: number): Promise<Partial<PurchaseHeader>> {
  if (currencyId === baseCurrencyId) return { exrateValue: 1 }
  const rate = await call.get<{ exrateValue: number; exrateModeId: number } | null>(
    'basicPort',
    'CurrencyExrate/GetCurrencyExrateByOuId',
    { sourceCurrencyId: currencyId, targetCurrencyId: baseCurrencyId, ouId, date: GetDateTime(serverTime(), 'date') },
    { quiet: true },
  )
  return rate ? { exrateValue: rate.exrateValue, exrateModeId: rate.exrateModeId } : { exrateValue: '' }
}

/**
 * Defaults are optional: if they are refused, the fields stay as they are and can be chosen. Without an answer it
 * throws: the bill would otherwise have its new supplier, organisation or warehouse with the terms of the former one.
 */
export async function defaultsFrom(ask: () => Promise<Partial<PurchaseHeader>>): Promise<Partial<PurchaseHeader>> {
  try {
    return (await orNothing(ask(), console.error)) ?? {}
  } catch (error) {
    if (error instanceof ReportedError) throw error
    console.error(error)
    return {}
  }
}

/**
 * The currency in which an organisation keeps its books, and the organisation that keeps them. A bill whose lines have
 * prices keeps its own currency, and gets the new exchange rate.
 */
export const currencyOfOu = (ouId: number, pricedHeader?: Pick<PurchaseHeader, 'currencyId'>) =>
  defaultsFrom(async () => {
    const { baseCurrencyId, basBusiness } = await organisation(ouId)
    const finance = basBusiness?.stmOuId && { financeOuId: basBusiness.stmOuId }
    if (pricedHeader) return { ...(await rateOf(Number(pricedHeader.currencyId), baseCurrencyId, ouId)), ...finance }
    const { id, currencyName } = await currencyWith(baseCurrencyId)
    return { currencyId: id, currencyName, exrateValue: 1, ...finance }
  })

const contactOf = (supplierId: number) =>
  call.get<SupplierContact>('basicPort', `ContactSupplierManagement/GetContactDetail?Id=${supplierId}`, undefined, {
    quiet: true,
  })

/** Whether goods may be sold for this supplier. If that can't be loaded, it is left to the user. */
export async function mayConsign(supplierId: number) {
  try {
    return isConsigning(await contactOf(supplierId))
  } catch (error) {
    console.error(error)
    return true
  }
}

/**
 * The terms that follow from a supplier: prices, the currency with its rate, and how amounts are calculated. A supplier
 * without a currency is paid in the organisation's, whatever the bill had for another supplier.
 */
export const termsOfSupplier = (
  supplierId: number,
  { purchaseOuId }: Pick<PurchaseHeader, 'purchaseOuId'>,
  { CG0015 }: Parameters,
  { hasAddress = false, keepsCurrency = false, keepsTax = false } = {},
) =>
  defaultsFrom(async () => {
    const [contact, { baseCurrencyId }] = await Promise.all([contactOf(supplierId), organisation(purchaseOuId)])
    const { currencyId, ...terms } = supplierDefaults(contact, {
      baseCurrencyId,
      isRetailWithdrawn: Number(CG0015) === 1,
    })
    const { id, currencyName } = await currencyWith(currencyId || baseCurrencyId)
    return {
      ...terms,
      ...(keepsTax && { taxComputationModeId: contact.contact_MainTable.taxComputationMode }),
      ...(hasAddress && supplierAddress(contact)),
      ...(!keepsCurrency && { currencyId: id, currencyName, ...(await rateOf(id, baseCurrencyId, purchaseOuId)) }),
    }
  })

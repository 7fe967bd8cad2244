import { showError, type Parameters } from '@/api'
import { dictionary } from './headerRows'
import type { PurchaseHeader, PurchaseKind } from './kind'
import { currencyOfOu, termsOfSupplier } from './terms'

/**
 * The terms of a new bill: its organisation's currency, a purchase on the spot, and its supplier's terms if the supplier is
 * known.
 */
export async function firstTerms(
  kind: PurchaseKind,
  header: PurchaseHeader,
  settings: Parameters,
): Promise<Partial<PurchaseHeader>> {
  const [currency, types] = await Promise.all([
    currencyOfOu(header.purchaseOuId).catch(showError),
    'purchaseTypeId' in header ? dictionary('SCM_PurchaseType').catch(() => []) : [],
  ])
  const spot = types.find(({ itemCode }) => itemCode === 'SpotPurchasing')
  return {
    ...(currency && { currencyId: currency.currencyId, currencyName: currency.currencyName }),
    ...(spot && { purchaseTypeId: spot.itemValue }),
    ...(header.supplierId &&
      (await termsOfSupplier(header.supplierId, header, settings, {
        hasAddress: kind.header.address === 'supplier',
      }).catch(showError))),
  }
}

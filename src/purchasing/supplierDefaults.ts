/** The currency in which a supplier is paid, and how amounts are calculated then. */
interface BankRow {
  settlementCurrencyId: number
  amountComputationMode: number | ''
  amountComputationModeTValue: string
  isDefault: number | boolean
}

export interface SupplierContact {
  contact_MainTable: {
    taxComputationMode: number | ''
    priceMode: number | ''
    priceModeTValue: string
    contactWorkPropertyId?: number[] | null
    paymentTermId: number | ''
  }
  contactBanks_ChildTable?: BankRow[] | null
  contactAddresses_ChildTable?: ({ isDefault?: boolean } & Record<string, unknown>)[] | null
}

interface Surroundings {
  baseCurrencyId: number | ''
  /** The chain no longer uses price mode 12 (`CG0015`). */
  isRetailWithdrawn?: boolean
}

export interface SupplierTerms {
  taxComputationModeId: number | ''
  priceModeId: number | ''
  priceModeName: string
  billType: 1 | 2
  billTypeName: string
  isConsignment: boolean
  paymentTermId: number | ''
  amountComputationModeId?: number | ''
  amountComputationModeName?: string
  /** The supplier is paid in this currency. */
  currencyId?: number
}

const addressFields = [
  'contactPerson',
  'phone',
  'transportMethodId',
  'transportMethodName',
  'logisticsId',
  'logisticsName',
  'adAreaLevel1',
  'adAreaLevel2',
  'adAreaLevel3',
  'completeAddress',
]

/**
 * The supplier's usual address, to which goods are returned. If the supplier only has other addresses, nothing changes;
 * without any, the fields are emptied.
 */
export function supplierAddress({ contactAddresses_ChildTable }: SupplierContact): Record<string, unknown> {
  const rows = contactAddresses_ChildTable ?? []
  const usualAddress = rows.find((row) => row.isDefault)
  if (rows.length && !usualAddress) return {}
  return Object.fromEntries(
    addressFields.map((field) => [field, usualAddress?.[field] ?? (field === 'transportMethodId' ? 0 : '')]),
  )
}

/** How price modes select the bank row that says how amounts are calculated. */
const byBaseCurrency = [12]
const taxIncluded = [12, 21, 25, 26]
const onlyWithBanks = [23, 24, 27, 28]

/** The chain also sells goods for this supplier, without buying them. */
export const isConsigning = ({ contact_MainTable: { contactWorkPropertyId } }: SupplierContact) =>
  !!contactWorkPropertyId?.some((property) => Number(property) === 2)

/** The fields that a bill takes over from its supplier. All others stay as they are. */
export function supplierDefaults(
  contact: SupplierContact,
  { baseCurrencyId, isRetailWithdrawn }: Surroundings,
): SupplierTerms {
  const { contact_MainTable: main } = contact
  const banks = contact.contactBanks_ChildTable ?? []
  const priceMode = Number(main.priceMode)
  const mayTakeMode = !(isRetailWithdrawn && priceMode === 12)
  const terms: SupplierTerms = {
    taxComputationModeId: main.taxComputationMode,
    paymentTermId: main.paymentTermId,
    priceModeId: mayTakeMode ? main.priceMode : '',
    priceModeName: mayTakeMode ? main.priceModeTValue : '',
    ...(isConsigning(contact)
      ? { billType: 2, billTypeName: '受托代销', isConsignment: true }
      : { billType: 1, billTypeName: '正常采购', isConsignment: false }),
  }
  if (![...taxIncluded, ...onlyWithBanks].includes(priceMode) || (onlyWithBanks.includes(priceMode) && !banks.length))
    return terms

  const usualBank = byBaseCurrency.includes(priceMode) ? undefined : banks.find((row) => Number(row.isDefault) === 1)
  const bank =
    usualBank ??
    banks.filter(({ settlementCurrencyId }) => Number(settlementCurrencyId) === Number(baseCurrencyId)).at(-1)
  return {
    ...terms,
    ...(taxIncluded.includes(priceMode) && { taxComputationModeId: 0 }),
    amountComputationModeId: bank?.amountComputationMode ?? '',
    amountComputationModeName: bank?.amountComputationModeTValue ?? '',
    ...(usualBank && { currencyId: Number(usualBank.settlementCurrencyId) }),
  }
}

import { expect, test } from 'vitest'
import { supplierAddress, supplierDefaults, type SupplierContact } from './supplierDefaults'

const bank = (settlementCurrencyId: number, amountComputationMode: number, isDefault = 0) => ({
  settlementCurrencyId,
  amountComputationMode,
  amountComputationModeTValue: `按${amountComputationMode}`,
  isDefault,
})
const contact = (
  priceMode: number | '',
  banks: SupplierContact['contactBanks_ChildTable'] = [],
  contactWorkPropertyId = [1],
): SupplierContact => ({
  contact_MainTable: {
    taxComputationMode: 1,
    priceMode,
    priceModeTValue: `价${priceMode}`,
    contactWorkPropertyId,
    paymentTermId: 4,
  },
  contactBanks_ChildTable: banks,
})
const home = 1

test.each([
  // price mode, bank rows → tax, computation, currency
  [
    '12 takes the last row in our currency',
    12,
    [bank(home, 0), bank(2, 1, 1), bank(home, 2)],
    { tax: 0, computation: 2, currency: undefined },
  ],
  ['12 without such a row knows no computation', 12, [bank(2, 1)], { tax: 0, computation: '', currency: undefined }],
  [
    '21 takes the default row with its currency',
    21,
    [bank(home, 0), bank(2, 1, 1)],
    { tax: 0, computation: 1, currency: 2 },
  ],
  [
    '25 without a default row takes that in our currency',
    25,
    [bank(2, 1), bank(home, 0)],
    { tax: 0, computation: 0, currency: undefined },
  ],
  ['26 without rows empties the computation', 26, [], { tax: 0, computation: '', currency: undefined }],
  ['23 keeps the tax of the supplier', 23, [bank(2, 2, 1)], { tax: 1, computation: 2, currency: 2 }],
  ['24 without rows leaves the computation alone', 24, [], { tax: 1, computation: undefined, currency: undefined }],
  ['other modes say nothing of it', 99, [bank(2, 2, 1)], { tax: 1, computation: undefined, currency: undefined }],
] as const)("the supplier's defaults in price mode %s", (_case, mode, banks, { tax, computation, currency }) => {
  expect(supplierDefaults(contact(mode, [...banks]), { baseCurrencyId: home })).toEqual({
    taxComputationModeId: tax,
    priceModeId: mode,
    priceModeName: `价${mode}`,
    billType: 1,
    billTypeName: '正常采购',
    isConsignment: false,
    paymentTermId: 4,
    ...(computation !== undefined && {
      amountComputationModeId: computation,
      amountComputationModeName: computation === '' ? '' : `按${computation}`,
    }),
    ...(currency && { currencyId: currency }),
  })
})

test('a consignment supplier makes a consignment bill, and a withdrawn price mode is left empty', () => {
  const found = supplierDefaults(contact(12, [bank(home, 1)], [1, 2]), {
    baseCurrencyId: home,
    isRetailWithdrawn: true,
  })
  expect(found).toMatchObject({
    billType: 2,
    billTypeName: '受托代销',
    isConsignment: true,
    priceModeId: '',
    priceModeName: '',
    amountComputationModeId: 1,
  })
})

test("a supplier's default address is taken, others change nothing, and having none clears it", () => {
  const of = (...contactAddresses_ChildTable: NonNullable<SupplierContact['contactAddresses_ChildTable']>) =>
    supplierAddress({ ...contact(21), contactAddresses_ChildTable })
  expect(of({ phone: '1' }, { phone: '2', isDefault: true })).toMatchObject({ phone: '2', contactPerson: '' })
  expect(of({ phone: '1' })).toEqual({})
  expect(of()).toMatchObject({ phone: '', transportMethodId: 0 })
})

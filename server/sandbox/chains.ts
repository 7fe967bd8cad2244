import { Dice } from './book/dice'
import { parameters } from './engine/parameters'
import type { Action } from './engine/rights'
import { useOtherNames } from './otherNames'
import { exchangeForAll, promotions } from './till/promotions/activities'
import { acceptedPayTypes } from './till/tills'
import type { World } from './world'
import { catalogue } from './world/catalogue'
import { employees } from './world/employees'
import { headOffice, organisationTree } from './world/organisations'
import type { Account } from './world/people'
import { newShop } from './world/shops'
import { stocks } from './world/stocks'

/** Settings in which chains differ, each with the values worth testing. An empty value means that it was never set. */
const settings: Record<string, string[]> = {
  CG0012: ['1'],
  CG0015: ['1'],
  DS0001: ['0'],
  KC0004: ['1'],
  KC0011: ['0', '1'],
  KC0023: ['1'],
  KC0025: ['1'],
  KC0043: ['2'],
  KC0062: ['1'],
  KC0072: ['0'],
  KC0080: ['1'],
  Member004: ['1'],
  Sale0002: ['1'],
  Sale0009: ['1'],
  Sale0014: ['1'],
  Sale0025: ['0'],
  Sale0026: ['1'],
  Sys0001: ['2'],
  Sys0002: ['', '4'],
  Sys0003: ['', '4'],
  Sys0004: [''],
  Sys0005: [''],
  Sys0006: [''],
  Sys0009: [''],
  Sys0011: ['3'],
  Sys0025: ['0'],
  Sys0026: ['0', ''],
  Sys0082: ['1'],
  Sys0084: ['0', '1'],
  Sys_batchmanagement: ['0'],
  SC0002: ['1'],
  SD0007: ['1'],
  SD0010: ['1'],
  SD0011: ['0'],
  SD0012: ['1'],
  SD0019: ['2'],
  SD0020: ['1'],
  SD0025: ['1', '2'],
  SD0026: ['1', '2'],
  SD0027: ['0', '1'],
  SD0028: ['0', '1'],
  SD0030: ['1'],
  SD0033: ['2', '4'],
  SD0040: ['1'],
  SD0041: ['0'],
  SD0043: ['0'],
  SD0044: ['2'],
  SD0045: ['0'],
  SD0050: ['1'],
  SD0058: ['3', '1'],
  SD0077: ['0'],
  SD0078: ['1'],
  SD0087: ['0', ''],
  SD0091: ['1'],
  SD0093: ['1'],
  SD0112: ['1'],
  SD0157: ['1'],
  SD0173: ['1'],
  SD0182: ['1'],
  SD0195: ['1'],
  SD0206: ['1'],
  SD0214: ['1'],
}

/** More shops than any list loads at once, and a product whose sizes are more than a page of lines. */
function grow(world: World) {
  for (let number = 1; number <= 250; number++) world.shops.push(newShop(2000 + number, `分店${number}`, 3000 + number))
  const { skus, put } = catalogue(world)
  const sampleSku = skus.find((sku) => sku.status && !sku.uniqueMgt && !sku.lotMgt && !sku.isCombine)!
  const product = { productId: 900, productCode: 'KS900', productName: '童鞋', skuName: '童鞋', saved: undefined }
  put(
    Array.from({ length: 30 }, (_, index) => {
      const sizeName = String(16 + index)
      const code = `69039000${String(index).padStart(4, '0')}0`
      const ownCodes = { skuId: 90_000 + index, skuCode: `KS900-${sizeName}`, barcode: code, barcode1: `Q${code}` }
      return { ...sampleSku, ...product, ...ownCodes, sizeName, specName: `${sampleSku.colorName}/${sizeName}` }
    }),
  )
}

/** Puts head office, with its warehouses and promotions, into an organisation above that of the shops. */
function comeUnder(world: World) {
  const top = headOffice()
  organisationTree(world).splice(0, 1, top)
  const office = world.accounts.filter(({ platformType }) => platformType === 1)
  const central = stocks(world).filter(({ stockTypeId }) => !stockTypeId)
  for (const one of [...office, ...central, ...promotions(world)]) one.ouId = top.id
  for (const sku of catalogue(world).skus) sku.ouIds = [top.id, ...sku.ouIds]
}

const removeRights = (accounts: Account[], ...rights: string[]) => {
  for (const account of accounts) account.lacks = [...(account.lacks ?? []), ...rights]
}
/** Takes this right from all users who work in shops. */
const shopsLack =
  (right: Action) =>
  ({ accounts }: World) =>
    removeRights(
      accounts.filter(({ platformType }) => platformType === 2),
      right,
    )

/** What else differs. */
const changesByName: Record<string, (world: World) => unknown> = {
  'a small chain': ({ accounts }) => accounts.forEach((account) => (account.versionType = 2)),
  'fixed prices': ({ accounts }) => removeRights(accounts, 'ChangeDiscountSales', 'ChangeAmountSales'),
  'shops create nothing': shopsLack('Create'),
  'shops change nothing': shopsLack('Update'),
  'shops audit nothing': shopsLack('Audit'),
  'shops see no prices': shopsLack('Price'),
  'own shops': ({ shops }) =>
    shops.forEach((shop) => Object.assign(shop, { shopWorkPropertyid: 0, customerSupplierId: 0 })),
  'shops of agents': ({ shops }) => shops.forEach((shop) => (shop.shopWorkPropertyid = 5)),
  'a shop without a warehouse': (world) => {
    // Makes the warehouses first, so that the shop's former one still exists.
    stocks(world)
    Object.assign(world.shops[2], { stockId: 0, stockName: '' })
  },
  'one customer for each user': ({ accounts }) => accounts.forEach(({ userContacts }) => userContacts.splice(1)),
  'users without customers': ({ accounts }) => accounts.forEach(({ userContacts }) => userContacts.splice(0)),
  'employees who are customers': ({ accounts }) => {
    const contacts = accounts.flatMap(({ userContacts }) => userContacts).slice(0, 1)
    for (const account of accounts)
      if ([1, 5].includes(account.platformType)) Object.assign(account, { userType: 5, userContacts: contacts })
  },
  'users without records as employees': ({ accounts }) =>
    accounts.forEach((account) => {
      if (account.platformType === 1) account.employeeId = 0
    }),
  'no cash': (world) => acceptedPayTypes(world).delete(0),
  'one wallet alone': (world) =>
    [...acceptedPayTypes(world)].filter((kind) => kind !== 2).forEach((kind) => acceptedPayTypes(world).delete(kind)),
  'no coupons and points': (world) => [5, 6].forEach((kind) => acceptedPayTypes(world).delete(kind)),
  'no points beside promotions': (world) => promotions(world).forEach((one) => (one.excludes = ['points'])),
  'cheaper goods beside each large order': (world) => {
    parameters(world).SD0074 = '2'
    exchangeForAll(world)
  },
  'a large chain': grow,
  'a branch of a larger chain': comeUnder,
  'other names': useOtherNames,
  // Only staff who sell on the floor (10) can be the salesperson of a sale (8), so the till asks cashiers who that is.
  'cashiers who sell nothing': (world) => {
    for (const employee of employees(world))
      if (!employee.typeIds.includes(10)) employee.typeIds = employee.typeIds.filter((id) => id !== 8)
  },
  'a café': (world) => become(world, 'SD0007=1, SD0010=1, cashiers who sell nothing'),
  'a grocery': (world) => become(world, 'SD0058=3, fixed prices'),
  'a fashion chain': (world) => become(world, 'SD0041=0, KC0043=2, own shops, cashiers who sell nothing'),
  'a jeweller': (world) => become(world, 'SD0040=1, own shops, shops audit nothing'),
}

/**
 * Turns the demo retailer into another chain before anybody signs in, and returns what differs: "SD0058=3, a small
 * chain". The same number, or the same words, always make the same chain.
 */
export function become(world: World, chain: string) {
  const dice = new Dice(Number(chain))
  const allNames = [
    ...Object.entries(settings).map(([code, values]) => `${code}=${values[dice.roll(values.length)]}`),
    ...Object.keys(changesByName),
  ]
  const names = /^\d+$/.test(chain) ? allNames.filter(() => !dice.roll(8)) : chain.split(', ').filter(Boolean)
  for (const name of names) {
    const [code, value] = name.split('=')
    if (value !== undefined) parameters(world)[code] = value
    else if (name in changesByName) changesByName[name](world)
    else
      throw new Error(
        `No chain is "${name}". There are: ${Object.keys(changesByName).join(', ')}, and settings such as SD0058=3`,
      )
  }
  return names.join(', ')
}

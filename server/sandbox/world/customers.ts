import type { World } from './index'

interface Bank {
  settlementCurrencyId: number
  /** How amounts are calculated: 0 by the discount, 1 by the settlement price, 2 by the amount. */
  amountComputationMode: number
}

/** A wholesale customer, with the agreed terms. */
export interface Customer {
  id: number
  contactName: string
  /** 0 means that prices include the tax. */
  taxMode: number
  /** 11 wholesale price, 12 retail price. */
  priceMode: number
  /** The tax rate in percent. Care products have their own. */
  taxRate: number
  /** The customer's bills must follow an order. */
  creditMgt: boolean
  banks: Bank[]
  contactPerson: string
  phone: string
  completeAddress: string
  contactCode: string
  /** 0 means that the customer doesn't buy any more, or not yet. */
  status: number
  sent?: Record<string, unknown>
}

/** The area of all customers. */
export const customerAreaId = 330212
export const customerArea = { adAreaLevel1: '浙江省', adAreaLevel2: '宁波市', adAreaLevel3: '鄞州区' }

export const customer = (id: number, contactName: string, more: Partial<Customer> = {}): Customer => ({
  id,
  contactName,
  contactCode: `KH${id}`,
  status: 1,
  taxMode: 0,
  priceMode: 11,
  taxRate: 13,
  creditMgt: false,
  banks: [{ settlementCurrencyId: 1, amountComputationMode: 1 }],
  contactPerson: '陈晨',
  phone: `13600136${id}`,
  completeAddress: '中山东路 88 号',
  ...more,
})

export const customers = (world: Pick<World, 'keep'>) =>
  world.keep('customers', () => [
    customer(501, '晨光服饰商行', { banks: [{ settlementCurrencyId: 1, amountComputationMode: 0 }] }),
    customer(502, '晨光二店', { taxMode: 1 }),
    // The owners of the three shops with tills.
    customer(511, '人民路店业主'),
    customer(512, '解放路店业主'),
    customer(513, '滨江店业主'),
    customer(521, 'Pacific Trading', {
      banks: [{ settlementCurrencyId: 2, amountComputationMode: 1 }],
      contactPerson: 'Ann Lee',
      completeAddress: '保税区外贸路 12 号',
    }),
    // Nothing is settled for this customer: no rate for the euro, no way to pay, no prices.
    customer(522, '欧洲时装', { banks: [{ settlementCurrencyId: 3, amountComputationMode: 1 }] }),
    customer(523, '新客户商行', { banks: [] }),
    customer(524, '协议价客户', { priceMode: 23 }),
    customer(525, '授信连锁', { creditMgt: true }),
    // The retailer's own shops buy through this customer.
    customer(527, '直营店'),
    customer(526, '整单议价客户', { banks: [{ settlementCurrencyId: 1, amountComputationMode: 2 }] }),
  ])

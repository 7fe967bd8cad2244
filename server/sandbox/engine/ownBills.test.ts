import { expect, test } from 'vitest'
import { createServer } from '../../app'
import { arrival, purchaseOrder } from '../bills/purchase/kinds'
import { signIn } from '../testing'
import { order } from '../wholesale/kinds'
import { billsOf } from './bills'
import type { Bill, BillKind } from './kind'

const [sales, purchases, arrivals] = ['sale:SaleSo', 'scm:ScmPoManager', 'scm:ScmArrivalOrderManager']
const missing = { refused: '单据不存在或已被删除' }

test.each<[string, string, BillKind, (bill: Bill) => boolean]>([
  ['customer', sales, order, (bill) => bill.customerId === 521],
  ['supplier', purchases, purchaseOrder, (bill) => bill.supplierId === 602],
  ['manager', purchases, purchaseOrder, (bill) => bill.stockId === 20],
  ['manager', sales, order, (bill) => bill.stockId === 20],
])(
  'a %s can neither read, change nor send somebody else’s bill, whatever the request says',
  async (account, service, kind, isOthers) => {
    const server = createServer({})
    const ask = await signIn(server, account)
    const bill = billsOf(server.sandbox!.world, kind).find(isOthers)!
    bill.status = 0
    const before = structuredClone(bill)
    expect(await ask(`${service}/Get`, { id: bill.id })).toEqual(missing)
    expect(
      await ask(`${service}/Update`, { ...bill, remark: '改', customerId: 501, supplierId: 601, stockId: 21 }),
    ).toEqual(missing)
    expect(await ask(`${service}/Send`, { ids: [bill.id] })).toEqual(missing)
    expect(bill).toEqual(before)
  },
)

test('a shop sees the wholesale orders from its own warehouse, and those that it has created', async () => {
  const server = createServer({})
  const { world } = server.sandbox!
  const manager = await signIn(server, 'manager')
  const found = async (): Promise<string[]> =>
    (await manager(`${sales}/GetList`, { maxResultCount: 99 })).pagedResultDtoList.items.map(
      ({ billCode }: Bill) => billCode,
    )
  const own = billsOf(world, order).filter(({ stockId }) => stockId === 21)
  expect((await found()).sort()).toEqual(own.map(({ billCode }) => billCode).sort())
  const terms = { stockId: 20, customerId: 521, currencyId: 1, exrateValue: 1 }
  const { billCode } = await manager(`${sales}/Create`, terms)
  expect(await found()).toContain(billCode)
})

test("a supplier can't create orders in another supplier's name, or arrivals of their orders", async () => {
  const server = createServer({})
  const supplier = await signIn(server, 'supplier')
  const terms = { stockId: 20, purchaseOuId: 3, currencyId: 1, exrateValue: 1 }
  expect(await supplier(`${purchases}/Create`, { ...terms, supplierId: 602 })).toEqual({ refused: '您不能为别人开单' })
  expect(await supplier(`${purchases}/Create`, { ...terms, supplierId: 601 })).toHaveProperty('id')
  const other = billsOf(server.sandbox!.world, purchaseOrder).find(({ supplierId }) => supplierId === 602)!
  const count = billsOf(server.sandbox!.world, arrival).length
  expect(await supplier(`${arrivals}/CreateByScmPo`, { scmPoIds: [other.id] })).toEqual(missing)
  expect(billsOf(server.sandbox!.world, arrival)).toHaveLength(count)
})

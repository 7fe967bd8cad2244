import { expect, test } from 'vitest'
import { createServer } from '../../app'
import { signIn, type Ask } from '../testing'

test("a buyer who returns a task late can't take it from the colleague who has it now", async () => {
  const server = createServer({})
  const [head, buyer] = [await signIn(server, 'office'), await signIn(server, 'buyer')]
  const take = (who: Ask, buyerId: number, buyerName: string) =>
    who('mplan:ProductTask/Create', [{ id: 1, productTaskBuyerList: [{ buyerId, buyerName }] }])
  const giveBack = () =>
    buyer('mplan:ProductTask/UpdateSKCStatus', [{ taskId: 1, type: 0, buyerId: 108, buyerName: '顾宁' }])
  await take(buyer, 108, '顾宁')
  await giveBack()
  expect(await giveBack()).toEqual({ refused: '任务“夹克”已退回' })
  await take(head, 101, '张文')
  expect(await giveBack()).toEqual({ refused: '任务“夹克”已由张文接走' })
})

test('the number of styles to audit includes those in unfinished tasks', async () => {
  const buyer = await signIn(createServer({}), 'buyer')
  expect(await buyer('mplan:ProductTask/GetTaskTotal', { buyerId: 108 })).toMatchObject({ issuedAuditCount: 2 })
})

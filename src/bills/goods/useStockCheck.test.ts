import { expect, test, vi } from 'vitest'
import type { LineChanges } from '../lines/line'
import { useStockCheck } from './useStockCheck'

vi.mock('../texts/billTexts', () => ({ useBillTexts: () => (_key: string, text: string) => text }))

test("a bill may have its own stock check, and a failed check doesn't count as enough stock", async () => {
  const shortage = { skuId: 1, qty: 5, invQty: 3 }
  const askUser = vi.fn().mockResolvedValue({ operateType: 'continue' })
  const url = vi
    .fn()
    .mockResolvedValueOnce([])
    .mockResolvedValueOnce([shortage])
    .mockRejectedValueOnce(new Error('断网'))
  const checkStock = useStockCheck(askUser, { url })
  expect([await checkStock({}), askUser.mock.calls.length]).toEqual([true, 0])
  expect(await checkStock({})).toBe(true)
  expect(askUser).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ data: [shortage], hasAutoAdjust: false }))
  expect(await checkStock({})).toBe(false)
})

test.each([
  ['behind a scan, what is cut still lies in the box', { areScans: true }, {}, true, '先取出多出的商品，再调整。'],
  ['behind RFID, too', { tags: ['E1'] }, {}, true, '先取出多出的商品，再调整。'],
  [
    'a bill that was to go out is cut, and not sent',
    {},
    { btnTxt: '继续送审' },
    true,
    '先取出多出的商品，调整后再送审。',
  ],
  ['nor is a request', {}, { btnTxt: '继续送审' }, false, '调整后，请再送审。'],
  ['typed goods are still on their shelf', {}, {}, true, ''],
  ['scans of a request, too', { areScans: true }, {}, false, ''],
  ['nothing is cut', {}, { btnTxt: '继续审核', hasAutoAdjust: false }, true, ''],
])(
  'the message about a shortage says what the user must do besides the adjustment (%s)',
  async (_case, changes, options, movesGoods, more) => {
    const askUser = vi.fn()
    const url = vi.fn().mockResolvedValue([{ skuId: 1, qty: 5, invQty: 3 }])
    await useStockCheck(askUser, { url, movesGoods, adjust: vi.fn() })(changes as LineChanges, options)
    expect(askUser.mock.calls[0][0].tips).toBe(more ? `当前库存不足,请检查以下商品!\n${more}` : undefined)
  },
)

import { expect, test, vi } from 'vitest'
import { useStockCheck } from './useStockCheck'

vi.mock('../texts/billTexts', () => ({ useBillTexts: () => (_key: string, text: string) => text }))

test('a bill may ask for its stock in its own way; a question that fails is no "enough"', async () => {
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

import { afterEach, expect, test, vi } from 'vitest'
import type { SalesOrder } from './salesOrder'
import { sentAgain } from './submit'

afterEach(() => void vi.useRealTimers())

test("an order that is sent again keeps the time of its payment, or gets the new day's date", () => {
  const paid = new Date(2027, 2, 15, 21, 50)
  const order = { sdPosOrderInputDto: { billDate: paid.toISOString() } } as unknown as SalesOrder
  const dateAt = (hours: number) => {
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(2027, 2, 15, hours) })
    return new Date(String(sentAgain(order).sdPosOrderInputDto.billDate))
  }
  expect(dateAt(23)).toEqual(paid)
  expect(dateAt(33)).toEqual(new Date(2027, 2, 16, 9))
})

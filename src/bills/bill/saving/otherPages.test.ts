import { expect, test, vi } from 'vitest'
import { bill, detail, linesOf, open, page, sent, service, shirt } from '#test/transferOut'

const trousers = { ...shirt, id: 2, skuId: 200, barcode: '6900002', outQty: 8 }
const quantityOf = (barcode: string) =>
  page.find(barcode).closest('.line-sku')!.querySelector<HTMLInputElement>('.stepper input')!.value

test('a bill saved on another page is reloaded when it is shown again, and keeps typed changes', async () => {
  const lines = `${service}/GetDtlResult`
  await open('id=57', { [lines]: linesOf([shirt, trousers]) })
  await page.type('6900002', '9')

  await page.stack.open(`${detail}?id=57&from=message`)
  await page.settle()
  await page.type('6900001', '7')
  page.replies[lines] = linesOf([{ ...shirt, outQty: 7 }, trousers])
  page.replies[`${service}/GetResult`] = { ...bill, modifiedTime: '2' }
  const before = sent('GetResult').length
  await page.tap('保存')
  // The page's own save doesn't count as another page's.
  expect(sent('GetResult')).toHaveLength(before + 1)

  await page.stack.back()
  await vi.waitFor(() => expect(quantityOf('6900001')).toBe('7'))
  await vi.waitFor(() => expect(quantityOf('6900002')).toBe('9'))
  expect(sent('GetResult')).toHaveLength(before + 2)
})

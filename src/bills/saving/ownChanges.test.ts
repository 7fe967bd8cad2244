import { expect, test } from 'vitest'
import { storage } from '#test/storage'
import { detail, linesOf, open, page, service, shirt } from '#test/transferOut'

test('of a long bill only the changed lines are kept, and stand on it again after a reload', async () => {
  const lines = Array.from({ length: 250 }, (_, index) => ({
    ...shirt,
    id: index + 1,
    skuId: 100 + index,
    barcode: `69${index}`,
  }))
  await open('id=57', { [`${service}/GetDtlResult`]: linesOf(lines) })
  await page.type('69240', '9')
  window.dispatchEvent(new Event('pagehide'))
  const names = ['windowName', `typed:bill ${detail}?id=57`]
  const left = Object.fromEntries(names.map((name) => [name, storage.get(name)]))
  expect(left[names[1]]).toMatchObject({ held: { lines: [{ id: 241, outQty: 9 }] } })
  page.close()
  await open('id=57', { [`${service}/GetDtlResult`]: linesOf(lines) }, { storage: left as never })
  await page.settle()
  expect(document.querySelector<HTMLInputElement>('input[aria-label="69240"]')!.value).toBe('9')
  await page.tap('保存')
  expect(page.sent(`${service}/Update`)).toMatchObject([{ inoutDtlUpdateList: [{ id: 241, outQty: 9 }] }])
})

import { expect, test } from 'vitest'
import { storage } from '#test/storage'
import { refused, type Sent } from '#test/openPage'
import { bill, detail, linesOf, open, page, service, shirt } from '#test/transferOut'

/** The entries that the next window finds on the device. */
function leftOn(query: string): Record<string, unknown> {
  window.dispatchEvent(new Event('pagehide'))
  const names = ['windowName', `typed:bill ${detail}?${query}`]
  return Object.fromEntries(names.map((name) => [name, storage.get(name)]))
}

test('only the changed lines of a long bill are kept on the device, and a reload restores them', async () => {
  const lines = Array.from({ length: 250 }, (_, index) => ({
    ...shirt,
    id: index + 1,
    skuId: 100 + index,
    barcode: `69${index}`,
  }))
  await open('id=57', { [`${service}/GetDtlResult`]: linesOf(lines) })
  await page.type('69240', '9')
  const left = leftOn('id=57')
  expect(Object.values(left)[1]).toMatchObject({ held: { lines: [{ id: 241, outQty: 9 }] } })
  page.close()
  await open('id=57', { [`${service}/GetDtlResult`]: linesOf(lines) }, { storage: left })
  await page.settle()
  expect(document.querySelector<HTMLInputElement>('input[aria-label="69240"]')!.value).toBe('9')
  await page.tap('保存')
  expect(page.sent(`${service}/Update`)).toMatchObject([{ inoutDtlUpdateList: [{ id: 241, outQty: 9 }] }])
})

test("a line changed before a reload doesn't make goods further down a long bill look deleted", async () => {
  const lines = [1, 2, 3, 4].map((id) => ({
    ...shirt,
    id,
    skuId: 100 + id,
    barcode: `69${id}`,
    productName: `商品${id}`,
  }))
  /** The service returns two lines at a time. */
  const inPairs = ({ fields }: Sent) => {
    const skip = Number(fields.skipCount)
    return { pagedResultDtoList: { items: lines.slice(skip, skip + 2), totalCount: 4 }, totalDto: { outQty: 24 } }
  }
  await open('id=57', { [`${service}/GetDtlResult`]: inPairs })
  await page.scroll()
  await page.type('691', '9')
  const left = leftOn('id=57')
  page.close()
  const colleague = { ...bill, modifiedTime: '2', modifiedBy: '王强' }
  const replies = { [`${service}/GetDtlResult`]: inPairs, [`${service}/Update`]: refused('单据已被王强修改') }
  await open('id=57', { ...replies, [`${service}/GetResult`]: colleague }, { storage: left })
  await page.tap('保存')
  expect(page.text()).toContain('王强 刚刚修改了这张单据')
  expect(page.text()).not.toContain('已删除')
})

test('a new bill that was restored after a reload says so, and can be started over', async () => {
  await open('id=-1')
  await page.tap('更多', '更多信息')
  await page.type('备注', '橱窗陈列')
  await page.tap('确定')
  const left = leftOn('id=-1')
  page.close()
  await open('id=-1', {}, { storage: left })
  expect(page.text()).toContain('橱窗陈列')
  page.find('这是上次填写的内容，还没有保存')
  await page.tap('重新开始')
  // The dialog's button has the same text.
  await page.tap('重新开始')
  expect(document.body.textContent).toContain('调出仓库')
  expect(document.body.textContent).not.toMatch(/橱窗陈列|上次填写/)
})

test("a changed street isn't put below the town that a colleague has chosen meanwhile", async () => {
  const address = {
    adAreaLevel1: '浙江省',
    adAreaLevel2: '杭州市',
    adAreaLevel3: '上城区',
    completeAddress: '老街 1 号',
  }
  const colleague = { adAreaLevel2: '宁波市', adAreaLevel3: '鄞州区', completeAddress: '港口路 9 号' }
  await open('id=57', { [`${service}/GetResult`]: { ...bill, ...address, modifiedTime: '1' } })
  await page.stack.open('pages/scanTest/scanTest')
  storage.set('setInventoryPageBack', { completeAddress: '老街 2 号' })
  await page.stack.back()
  await page.settle()
  page.replies[`${service}/Update`] = refused('单据已被王强修改')
  page.replies[`${service}/GetResult`] = { ...bill, ...address, ...colleague, modifiedTime: '2', modifiedBy: '王强' }
  await page.tap('保存', '确定')
  page.replies[`${service}/Update`] = { id: 57 }
  await page.tap('保存')
  expect(page.sent(`${service}/Update`)).toMatchObject([{}, { ...address, completeAddress: '老街 2 号' }])
})

import { afterEach, expect, test } from 'vitest'
import { openPage, refused, storeUser, type Replies } from '#test/openPage'
import { header, line } from '#test/propRequest'
import { storage } from '#test/storage'
import './PropPage.vue'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page?.close())

const address = 'pages/StoreTerminal/PropsAndMaterials/stPropApplicationForm/stPropApplicationFormDetail?id=7'
let stored: typeof header & { receiptDate?: string }
async function open(replies: Replies = {}, left = {}) {
  page = await openPage(address, {
    user: storeUser,
    storage: { CurrentShop: { id: 11, code: 'S11', name: '人民路店' }, ...left },
    replies: {
      'ModuleManagement/GetButtonPermission': { Create: true, Update: true, Send: true },
      'AdAreaManagement/GetListByAdAreaId': [],
      'AuditLog/GetAuditFlowLog': [],
      'StPropApplicationForm/Get': () => stored,
      'stPropApplicationForm/GetReqDtl': { items: [line], totalCount: 1 },
      'stPropApplicationForm/Update': ({ fields }: { fields: typeof stored }) =>
        void (stored = {
          ...stored,
          reqConsignee: fields.reqConsignee,
          receiptDate: fields.receiptDate,
          modifiedTime: '2026-12-24T02:00:00Z',
        }),
      ...replies,
    },
  })
}
async function moveTo(place: string) {
  await page.tap('人民路 1 号')
  await page.type('地址', place)
  await page.tap('确定')
}

test('a quantity that is refused after the address was saved stays as it was typed', async () => {
  stored = header
  await open({ 'StPropApplicationForm/AddOrUpdateReqDtl': refused('射灯 库存不足') })
  await moveTo('解放路 2 号')
  await page.type('射灯', '9')
  await page.tap('保存')
  expect(stored.reqConsignee.completeAddress).toBe('解放路 2 号')
  expect(page.text()).toContain('库存不足')
  expect((page.find('射灯').querySelector('input') ?? (page.find('射灯') as HTMLInputElement)).value).toBe('9')
})

test("a deletion held up by a colleague's save is sent with the next save, like typed quantities", async () => {
  stored = header
  const other = { ...line, id: line.id + 1, skuId: line.skuId + 1, productName: '衣架' }
  await open({
    'stPropApplicationForm/GetReqDtl': { items: [line, other], totalCount: 2 },
    'StPropApplicationForm/AddOrUpdateReqDtl': {},
    'stPropApplicationForm/DeleteReqDtl': {},
  })
  stored = { ...header, modifiedTime: '2026-12-24T03:00:00Z' }
  await page.type('射灯', '9')
  page.find('删除 衣架').click()
  await page.settle()
  await page.tap('删除')
  expect(page.text()).toContain('您的修改还在')
  await page.tap('确定')
  expect(page.text()).not.toContain('衣架')
  await page.tap('保存')
  expect(page.sent('stPropApplicationForm/DeleteReqDtl')).toMatchObject([{ objIds: [other.id] }])
  expect(page.sent('StPropApplicationForm/AddOrUpdateReqDtl')).toMatchObject([{ reqObjLst: [{ reqQty: '9' }] }])
})

test('a line whose deletion was held up is deleted together with the next deleted line', async () => {
  stored = header
  const other = { ...line, id: line.id + 1, skuId: line.skuId + 1, productName: '衣架' }
  await open({
    'stPropApplicationForm/GetReqDtl': { items: [line, other], totalCount: 2 },
    'stPropApplicationForm/DeleteReqDtl': {},
  })
  stored = { ...header, modifiedTime: '2026-12-24T03:00:00Z' }
  for (const name of ['衣架', '射灯']) {
    page.find(`删除 ${name}`).click()
    await page.settle()
    await page.tap('删除')
    if (name === '衣架') await page.tap('确定')
  }
  expect(page.sent('stPropApplicationForm/DeleteReqDtl')).toMatchObject([{ objIds: [line.id, other.id] }])
})

test('a line whose deletion is refused stays', async () => {
  stored = header
  await open({ 'stPropApplicationForm/DeleteReqDtl': refused('明细已被引用') })
  page.find('删除 射灯').click()
  await page.settle()
  await page.tap('删除')
  expect([page.text().includes('明细已被引用'), page.text().includes('射灯')]).toEqual([true, true])
})

test("an address changed before a reload doesn't undo the date that a colleague has chosen since", async () => {
  stored = { ...header, receiptDate: '2027-01-05T00:00:00Z' }
  await open()
  await moveTo('解放路 2 号')
  window.dispatchEvent(new Event('pagehide'))
  const names = ['windowName', `typed:bill ${address}`]
  const left = Object.fromEntries(names.map((name) => [name, storage.get(name)]))
  page.close()
  stored = { ...header, receiptDate: '2027-01-08T00:00:00Z' }
  await open({}, left)
  await page.tap('保存')
  expect(stored).toMatchObject({
    receiptDate: '2027-01-08T00:00:00Z',
    reqConsignee: { completeAddress: '解放路 2 号' },
  })
})

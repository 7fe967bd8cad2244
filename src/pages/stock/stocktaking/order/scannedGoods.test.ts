import { expect, test, vi } from 'vitest'
import type { ScanRow, AddedGoods } from '@/bills/questions'
import { insertSql } from '@/localdb'
import { newHeader, setSubmitFlag } from '@/stocktaking'
import { noConnection, openPage } from '#test/openPage'
import {
  backEndLines,
  comeBackWith,
  disk,
  header,
  isSubmitted,
  lineOf,
  open,
  page,
  route,
  sent,
  service,
  settled,
  show,
  stored,
  usual,
} from '#test/stocktakingOrder'
import { storage } from '#test/storage'

const goods = (skuId: number, qty: number, more = {}) =>
  ({
    ...lineOf(skuId, 0),
    productUniqueCode: [],
    id: 0,
    qty,
    brandId: 1,
    categoryId: 1,
    ...more,
  }) as unknown as AddedGoods

test('only the goods before one of another brand count, and the order must be submitted again', async () => {
  await insertSql('stocktakingDetail', lineOf(1, 3))
  await setSubmitFlag('PD7', true)
  await open({ [`${service}/Get`]: { ...header, brandId: 1 } })
  await comeBackWith(() =>
    storage.set('specResult', { add: [goods(1, 2), goods(2, 1, { brandId: 8 }), goods(3, 1)], modify: [], delete: [] }),
  )
  await settled(() => page.find('新增的商品品牌不属于当前单据限定的品牌!'))
  await settled(async () => expect(await stored('skuId', 'firstQty', 'firstDiffQty')).toEqual([[1, 5, 4]]))
  expect(await isSubmitted()).toBe(false)
})

test('pieces scanned before a new order is saved are counted on the lines that it then loads', async () => {
  const reply = { id: 7, billCode: 'PD7' }
  await open(
    {
      [`${service}/Create`]: noConnection(),
      [`${service}/QueryData`]: { items: [] },
      [`${service}/AppAddAllSkuUpdate`]: null,
      [`${service}/Paging`]: backEndLines([{ ...lineOf(1, 0), spec: '白,M' }, lineOf(2, 0)]),
    },
    'id=0&type=1',
  )
  const scanned = { ...lineOf(1, 3), productUniqueCode: [] } as unknown as ScanRow
  // The user has filled in the header.
  await comeBackWith(() =>
    storage.set('setMainDataBack', { ...newHeader(), ...header, id: 0, billCode: '', firstCheckStatus: '' }),
  )
  await comeBackWith(() => storage.set('fastResult', [scanned]))
  await settled(() => page.find('有 3 件还没有记入明细'))
  await page.tap('确定')
  page.replies[`${service}/Create`] = reply
  await page.tap('重试')
  await settled(async () =>
    expect(await stored('skuId', 'firstQty')).toEqual([
      [1, 3],
      [2, 0],
    ]),
  )
  expect(sent('Create').at(-1)).toMatchObject({ stockId: 21, isNotLoadSku: true, dtlCreateDtoList: [] })
  expect(page.text()).not.toContain('还没有记入')
})

test('unrecorded scans of a new order survive a power-off, and are offered before its first save', async () => {
  await open(
    {
      [`${service}/Create`]: { id: 7, billCode: 'PD7' },
      [`${service}/AppAddAllSkuUpdate`]: null,
      [`${service}/Paging`]: backEndLines([lineOf(1, 0), lineOf(2, 0)]),
    },
    'id=0&type=1',
  )
  await comeBackWith(() =>
    storage.set('setMainDataBack', { ...newHeader(), ...header, id: 0, billCode: '', firstCheckStatus: '' }),
  )
  storage.set(`typed:stocktakingOrder-${storage.get('newBill:stocktakingOrder')} pages/inv/offlineScan/offlineScan`, {
    held: [{ ...lineOf(1, 3), productUniqueCode: [] }],
    window: 'before',
    at: Date.now(),
  })
  await page.tap('保存')
  await settled(() => page.find('继续填写'))
  expect(sent('Create')).toEqual([])
  await page.tap('继续填写')
  await settled(() => page.find('确定（3 件）'))
  await page.tap('确定（3 件）')
  await settled(async () =>
    expect(await stored('skuId', 'firstQty')).toEqual([
      [1, 3],
      [2, 0],
    ]),
  )
})

test.each(['取消', '重试'])(
  'a new order keeps its scanned pieces if the network fails after its save and the user taps %s',
  async (answer) => {
    await open(
      {
        [`${service}/Create`]: { id: 7, billCode: 'PD7' },
        [`${service}/Get`]: noConnection(),
        [`${service}/AppAddAllSkuUpdate`]: noConnection(),
        [`${service}/Paging`]: backEndLines([lineOf(1, 0)]),
      },
      'id=0&type=1',
    )
    await comeBackWith(() =>
      storage.set('setMainDataBack', { ...newHeader(), ...header, id: 0, billCode: '', firstCheckStatus: '' }),
    )
    await comeBackWith(() =>
      storage.set('fastResult', [{ ...lineOf(1, 3), productUniqueCode: [] } as unknown as ScanRow]),
    )
    await settled(() => page.find('单据的商品没有加载成功'))
    if (answer === '取消') {
      await page.tap(answer)
      await settled(() => page.find('有 3 件还没有记入明细'))
    }
    Object.assign(page.replies, { [`${service}/Get`]: header, [`${service}/AppAddAllSkuUpdate`]: null })
    await page.tap('重试')
    await settled(async () => expect(await stored('billCode', 'skuId', 'firstQty')).toEqual([['PD7', 1, 3]]))
  },
)

test('goods entered by hand are counted for their order even if it failed to load at first', async () => {
  await insertSql('stocktakingDetail', lineOf(1, 3))
  await show(
    openPage('pages/scanTest/scanTest', {
      replies: { ...usual, [`${service}/Get`]: noConnection() },
      storage: { deviceId: 'D1' },
    }),
  )
  await page.stack.open(`${route}?id=7&billCode=PD7&type=1`)
  await settled(() => page.find('加载失败'))
  page.replies[`${service}/Get`] = header
  await comeBackWith(() => storage.set('specResult', { add: [goods(1, 2)], modify: [], delete: [] }))
  await settled(async () => expect(await stored('billCode', 'firstQty')).toEqual([['PD7', 5]]))
})

test('pieces that waited for disk space are added to a quantity that was changed by hand since', async () => {
  await insertSql('stocktakingDetail', lineOf(1, 3))
  await open()
  vi.spyOn(console, 'error').mockReturnValue()
  disk.limit = 0
  await comeBackWith(() => storage.set('specResult', { add: [goods(1, 2)], modify: [], delete: [] }))
  await settled(() => page.find('有 2 件还没有记入明细'))
  await page.tap('增加')
  await settled(() => page.find('有修改没有保存到本机'))
  disk.limit = Infinity
  // This 重试 belongs to the notice about the pieces.
  await page.tap('重试')
  await settled(async () => expect(await stored('firstQty')).toEqual([[6]]))
})

test('scanned pieces that could not be recorded are still there after a reload', async () => {
  const unanswered = { [`${service}/Create`]: noConnection(), [`${service}/QueryData`]: { items: [] } }
  await open(unanswered, 'id=0&type=1')
  await comeBackWith(() =>
    storage.set('setMainDataBack', { ...newHeader(), ...header, id: 0, billCode: '', firstCheckStatus: '' }),
  )
  await comeBackWith(() =>
    storage.set('fastResult', [{ ...lineOf(1, 3), productUniqueCode: [] } as unknown as ScanRow]),
  )
  await settled(() => page.find('有 3 件还没有记入明细'))
  await page.tap('确定')
  const left = storage.left()
  page.close()
  await show(openPage(`${route}?id=0&type=1`, { replies: { ...usual, ...unanswered }, storage: left }))
  await settled(() => page.find('有 3 件还没有记入明细'))
})

test('goods that were stored just before the app was killed are not counted twice', async () => {
  const enter = (qty: number) =>
    comeBackWith(() => storage.set('specResult', { add: [goods(1, qty)], modify: [], delete: [] }))
  const keptName = () => Object.keys(storage.left()).find((name) => name.startsWith('typed:counts '))
  await open()
  vi.spyOn(console, 'error').mockReturnValue()
  disk.limit = 0
  await enter(2)
  await settled(() => page.find('有 2 件还没有记入明细'))
  const left = { [keptName()!]: storage.get(keptName()!) }
  disk.limit = Infinity
  await page.tap('重试')
  await settled(async () => expect(await stored('firstQty')).toEqual([[2]]))
  page.close()

  await show(openPage(`${route}?id=7&billCode=PD7&type=1`, { replies: usual, storage: left }))
  await page.tap('继续填写')
  await enter(3)
  await settled(async () => expect(await stored('firstQty')).toEqual([[5]]))
})

test('goods that are entered by hand are counted at once; the price system may answer later', async () => {
  let answer = (_prices: unknown) => {}
  await open({
    'SysSystemManagement/GetAllList': [{ systemCode: 'MC' }],
    'Price/GetRetailPrice': () => new Promise((resolve) => (answer = resolve)),
  })
  await comeBackWith(() => storage.set('specResult', { add: [goods(1, 2)], modify: [], delete: [] }))
  await settled(async () => expect(await stored('firstQty', 'retailPrice')).toEqual([[2, '10']]))
  await settled(() => expect(page.sent('Price/GetRetailPrice')).toHaveLength(1))
  answer([{ skuId: 1, retailPrice: 8 }])
  await settled(async () => expect(await stored('firstQty', 'retailPrice')).toEqual([[2, '8']]))
})

test('a count without lines can begin by hand, and hides stock from users who may not see it', async () => {
  await open({
    [`${service}/Paging`]: backEndLines([lineOf(9, 4)]),
    'ModuleManagement/GetButtonPermission': { Create: true, Update: true },
    'ProductManagement/GetAllByPage': { items: [], totalCount: 0 },
    [`${service}/Get`]: { ...header, brandId: 1 },
  })
  await page.tap('手工添加')
  expect(storage.get('specConfig')).toMatchObject({ hidesStock: true, limits: { brandId: 1 } })
})

test.each([
  ['once it is saved', [lineOf(1, 3, { invQty: 9 })], ['保存']],
  ['for goods that are loaded before that', [], ['更多', '加载商品', '确定', '不改']],
])('a changed start time of a count determines its book stock %s', async (_case, lines, taps) => {
  await insertSql('stocktakingDetail', lines)
  const now = { ...header, invTime: new Date(Date.parse(header.invTime) - 86_400_000).toISOString() }
  await open({ [`${service}/Update`]: { id: 7, billCode: 'PD7' } })
  await comeBackWith(() => storage.set('setMainDataBack', now))
  const isSaved = () => sent('Update').length > 0
  page.replies[`${service}/Get`] = () => (isSaved() ? now : header)
  page.replies[`${service}/Paging`] = () => backEndLines([lineOf(1, 3, { invQty: isSaved() ? 5 : 9 })])
  page.replies[`${service}/AppAddAllSkuUpdate`] = null
  await page.tap(...taps)
  await settled(async () => expect(await stored('skuId', 'invQty')).toEqual([[1, 5]]))
})

test('a count moved to another warehouse keeps its pieces, and is compared with the stock there', async () => {
  await insertSql('stocktakingDetail', [lineOf(1, 3), lineOf(2, 1)])
  const moved = { ...header, stockId: 22, stockName: '湖滨店仓' }
  await open({ [`${service}/Update`]: { id: 7, billCode: 'PD7' } })
  await comeBackWith(() => storage.set('setMainDataBack', moved))
  page.replies[`${service}/Get`] = () => (sent('Update').length ? moved : header)
  page.replies[`${service}/Paging`] = backEndLines([{ ...lineOf(1, 0), invQty: 5 }])
  await page.tap('保存')
  await settled(async () =>
    expect(await stored('skuId', 'firstQty', 'invQty', 'firstDiffQty')).toEqual([
      [1, 3, 5, -2],
      [2, 1, 'null', 'null'],
    ]),
  )
  expect(sent('Update')).toMatchObject([{ stockId: 22 }])
})

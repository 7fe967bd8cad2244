import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { noConnection, plain, playBackEnd, refused, type Replies, type Sent } from '#test/backEnd'
import { Disk } from '#test/localDatabase'
import type { Kind } from './kinds'

const serverTime = '2026-12-01T08:00:00.000Z'
const user = { groupId: 1, userId: 101, ouId: 3 }
const products = Array.from({ length: 1100 }, (_, index) => ({
  skuId: index + 1,
  skuName: `衬衫${index + 1}`,
  uniqueMgt: false,
}))
const later = products.slice(0, 11).map((product) => ({ ...product, skuId: product.skuId + 5000 }))
const paging =
  (rows: object[]) =>
  ({ fields }: Sent) => {
    const skip = Number(fields.skipCount ?? fields.SkipCount)
    return {
      totalCount: rows.length,
      items: rows.slice(skip, skip + Number(fields.MaxResultCount ?? fields.maxResultCount)),
    }
  }
const productPages = 'SkuManagement/GetProductDetail'
/** Goods are counted only when the request asks for it. */
const counted = (rows: object[]) => (sent: Sent) => ({
  ...paging(rows)(sent),
  ...(!sent.fields.QueryCount && { totalCount: 0 }),
})
const brandPages = 'BrandManagement/GetListByCondition'

let disk: Disk

/** Starts the app again, with everything that the last run has stored on the device. */
async function startApp(replies: Replies, signedIn: Partial<typeof user> = {}) {
  const { largeValues: before } = await import('@/platform/largeValues')
  const texts = before.keys().map((key) => [key, before.getItem(key)!] as const)
  vi.resetModules()
  const { largeValues } = await import('@/platform/largeValues')
  for (const text of texts) largeValues.setItem(...text)
  const { useLocalDatabase } = await import('#test/localDatabase')
  useLocalDatabase((disk = disk.afterCrash()))
  const { device } = await import('@/platform')
  const { openDialogs } = await import('@/platform/feedback/dialogs')
  const { insertSql, selectInformation } = await import('@/localdb')
  const { lastDownloads } = await import('./downloadRecords')
  const { kept, recallDownload, state } = await import('@/store')
  await recallDownload()
  const now = { ...user, ...signedIn }
  kept.USER_INFO.set(now as never)
  for (const key of ['ouId', 'userId'] as const) kept[key].set(now[key])
  const backEnd = playBackEnd(replies)
  const answer = fetch
  vi.stubGlobal('fetch', async (...request: Parameters<typeof fetch>) => {
    const reply = await answer(...request)
    reply.headers.set('date', new Date(serverTime).toUTCString())
    return reply
  })
  const service = await import('./service')
  return {
    ...backEnd,
    ...service,
    cache: state.downLoadTaskCache,
    device,
    insertSql,
    rows: selectInformation,
    dateOf: async (kind: Kind) => (await lastDownloads(0))(kind),
    sync: (kinds: Partial<Record<Kind, string>>, stocktakingDtlType: 'app' | 'pc' = 'app') =>
      service.syncData(
        Object.entries(kinds).map(([value, date]) => ({ value: value as Kind, date })),
        { stockId: 0, shopId: 0, stocktakingDtlType },
      ),
    async answer(question: string, yes: boolean) {
      await vi.waitFor(() => expect(openDialogs.map((dialog) => dialog.content)).toEqual([question]))
      openDialogs[0].answer(yes)
    },
  }
}

const leftOver = '上次有未完成任务，是否继续下载？'
const failed = '获取数据失败, 是否继续？'

beforeEach(() => {
  disk = new Disk()
  localStorage.clear()
  vi.resetModules()
})
afterEach(() => vi.unstubAllGlobals())

test('an interrupted download continues where it stopped, after a reload', async () => {
  let app = await startApp({
    [productPages]: (sent: Sent) => (sent.fields.skipCount === 499 ? new Promise(() => {}) : paging(products)(sent)),
  })
  void app.sync({ product: '' })
  await vi.waitFor(() => expect(app.cache.progress).toBe('45.5%'))
  expect(await app.dateOf('product')).toBe('')

  app = await startApp({ [productPages]: counted(products) })
  expect(app.cache.status).toBe(0)
  const offered = app.continueSyncData()
  await app.answer(leftOver, true)
  await offered
  expect(app.sent(productPages).map((fields) => fields.skipCount)).toEqual([499, 998])
  expect(await app.rows('product')).toHaveLength(1100)
  expect([app.cache.status, app.cache.progress, await app.dateOf('product')]).toEqual([2, '100.0%', serverTime])
})

test("the next download replaces what has changed since the last one, by the server's clock", async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-01T11:00:00Z') })
  const app = await startApp({
    [productPages]: counted(products.slice(0, 2)),
    'UniqueCodeManager/GetAll': paging([{ skuId: 1, productUniqueCode: 'A', inventoryStatus: 2 }]),
  })
  await app.sync({ product: '', uniqueRecord: '' })
  expect(app.sent(productPages).at(-1)).toMatchObject({
    modifiedDateStart: '',
    modifiedDateEnd: '',
    ouId: 3,
    shopId: 0,
  })

  app.replies['UniqueCodeManager/GetAll'] = paging([{ skuId: 1, productUniqueCode: 'A', inventoryStatus: 5 }])
  await app.sync({ uniqueRecord: await app.dateOf('uniqueRecord') })
  expect(app.sent('UniqueCodeManager/GetAll').at(-1)).toMatchObject({
    modifiedDateStart: '2026-12-01T07:55:00.000Z',
    modifiedDateEnd: serverTime,
  })
  expect(await app.rows('uniqueRecord')).toMatchObject([{ groupId: 1, inventoryStatus: 5 }])
  expect(await app.rows('record', { tableName: 'uniqueRecord' })).toHaveLength(1)
  vi.useRealTimers()
})

test.each([
  ['deleted', products.slice(10)],
  ['replaced by others at its end', [...products.slice(0, 499), ...products.slice(510), ...later]],
])('when rows are %s while the list is read, no other row is missed', async (_how, after) => {
  let list = products
  const app = await startApp({
    [productPages]: (sent: Sent) => {
      const page = paging(list)(sent)
      if (page.items.length === 500) list = after
      return page
    },
  })
  await app.sync({ product: '' })
  const there = new Set((await app.rows('product')).map(({ skuId }) => skuId))
  expect(after.filter(({ skuId }) => !there.has(skuId))).toEqual([])
})

test('another organisation downloads everything again, and counts stay', async () => {
  const orders = {
    'InvStockcountManagement/QueryData': paging([{ id: 7, billCode: 'PD7' }]),
    'InvStockcountManagement/Paging': { pagedResultDtoList: { items: [], totalCount: 0 } },
  }
  let app = await startApp({ [productPages]: counted(products), ...orders })
  await app.insertSql('stocktakingDetail', { billCode: 'PD7', skuId: 1, batchNo: '', locationCode: '', firstQty: 4 })
  await app.sync({ product: '', stocktaking: '' })

  app = await startApp({ [productPages]: counted(products.slice(0, 3)), ...orders }, { ouId: 4 })
  expect([await app.dateOf('product'), await app.dateOf('stocktaking')]).toEqual(['', ''])
  await app.sync({ product: '' })
  expect(await app.rows('product')).toHaveLength(3)
  expect(await app.rows('stocktakingDetail')).toMatchObject([{ firstQty: 4 }])
})

test('an interrupted download isn’t offered to another user', async () => {
  let app = await startApp({ [productPages]: () => new Promise(() => {}) })
  void app.sync({ product: '' })
  await vi.waitFor(() => expect(app.sent(productPages)).toHaveLength(1))
  app = await startApp({}, { userId: 102 })
  await app.continueSyncData()
  expect([app.cache.tasks, app.cache.status]).toEqual([{}, 0])
})

test('a download waits while the sign-in is expired, and ends if another user signs in', async () => {
  const expired = plain({}, 401)
  const app = await startApp({ [productPages]: expired })
  const { events } = await import('@/platform')
  const signIn = () => events.emit('TOKEN_UPDATED', { token: 'T', aliToken: 'Bearer T', refresh: false })
  const done = app.sync({ product: '' })
  await vi.waitFor(() => expect(app.sent(productPages)).toHaveLength(1))
  await new Promise((resolve) => setTimeout(resolve, 20))
  app.replies[productPages] = (sent: Sent) => (sent.fields.skipCount === 499 ? expired : paging(products)(sent))
  signIn()
  await vi.waitFor(() => expect(app.cache.progress).toBe('45.5%'))
  await new Promise((resolve) => setTimeout(resolve, 20))
  localStorage.setItem('userId', '102')
  const sent = app.sent(productPages).length
  signIn()
  await done
  expect([app.cache.status, app.sent(productPages).length]).toEqual([0, sent])
})

test('kinds that fail together ask the user once, and block neither others nor later downloads', async () => {
  const app = await startApp({
    [brandPages]: noConnection(),
    'CategoryManagement/GetListByCondition': noConnection(),
    [productPages]: counted(products),
  })
  const done = app.sync({ product: '', brand: '', commodityClass: '' })
  await app.answer(failed, false)
  await app.answer(leftOver, false)
  await done
  expect([await app.dateOf('product'), await app.dateOf('brand')]).toEqual([serverTime, ''])
  expect([app.cache.status, app.cache.progress, app.cache.tasks]).toEqual([0, '0.0%', {}])

  app.replies[brandPages] = paging([{ id: 1, brandName: '青禾' }])
  await app.sync({ brand: '' })
  expect([await app.dateOf('brand'), app.cache.status]).toEqual([serverTime, 2])
})

test("an order whose lines fail to load doesn't block others, and comes with the next try", async () => {
  const orders = [7, 8, 9].map((id) => ({ id, billCode: `PD${id}` }))
  let isThere = false
  const lines = ({ fields }: Sent) =>
    fields.id === 8 && !isThere
      ? refused('忙')
      : { pagedResultDtoList: { items: [{ skuId: 1, firstQty: 0, batchNo: null }], totalCount: 1 } }
  const rights = 'ModuleManagement/GetButtonPermission'
  const app = await startApp({
    'InvStockcountManagement/QueryData': paging(orders),
    'InvStockcountManagement/Paging': lines,
    [rights]: noConnection(),
  })
  const codes = async () => (await app.rows('stocktakingDetail')).map(({ billCode }) => billCode)
  const done = app.sync({ stocktaking: '' })
  // In the basement nothing could be counted without the user's rights.
  await vi.waitFor(() => expect(app.cache.status).toBe(0))
  app.replies[rights] = {}
  await app.answer(leftOver, true)
  await vi.waitFor(async () => expect(await codes()).toEqual(['PD7', 'PD9']))
  isThere = true
  await app.answer(leftOver, true)
  await done
  expect([(await codes()).sort(), app.cache.status]).toEqual([['PD7', 'PD8', 'PD9'], 2])
})

test('a lost network ends the download of order lines at once, and it continues from there', async () => {
  const lines = { pagedResultDtoList: { items: [{ skuId: 1, firstQty: 0, batchNo: null }], totalCount: 1 } }
  const pages = 'InvStockcountManagement/Paging'
  const app = await startApp({
    'InvStockcountManagement/QueryData': paging([7, 8, 9].map((id) => ({ id, billCode: `PD${id}` }))),
    [pages]: ({ fields }: Sent) => (fields.id === 7 ? lines : noConnection()),
  })
  const done = app.sync({ stocktaking: '' })
  await vi.waitFor(() => expect(app.cache.status).toBe(0))
  const asked = () => app.sent(pages).map((fields) => fields.id)
  expect(new Set(asked())).toEqual(new Set([7, 8]))
  app.replies[pages] = lines
  await app.answer(leftOver, true)
  await done
  expect([asked().slice(-2), app.cache.status]).toEqual([[8, 9], 2])
})

test.each([
  ['app', 'nothing', [1, 9]],
  ['pc', 'nothing', [5, 9]],
  ['pc', 'a count that was not submitted', [3, 9]],
  ['pc', 'a zone that was submitted', [4, 5, 9]],
] as const)(
  'the lines of an order that is downloaded again: %s preferred, with %s new on the device',
  async (mode, counted, quantities) => {
    const lines = (...firstQty: number[]) => ({
      pagedResultDtoList: paging(firstQty.map((qty, index) => ({ skuId: index + 1, firstQty: qty, batchNo: null })))({
        fields: { skipCount: 0, maxResultCount: 500 },
      } as never),
    })
    const app = await startApp({
      'InvStockcountManagement/QueryData': paging([{ id: 7, billCode: 'PD7' }]),
      'InvStockcountManagement/Paging': lines(1),
    })
    await app.sync({ stocktaking: '' })
    const { modifyInformation } = await import('@/localdb')
    const { countedPlaces, setSubmitFlag } = await import('@/stocktaking')
    expect(await countedPlaces('PD7')).toEqual([{ locationCode: '', newQty: 0, isSent: false, isChanged: false }])
    if (counted === 'a zone that was submitted') {
      await app.insertSql('stocktakingDetail', {
        billCode: 'PD7',
        locationCode: 'A',
        skuId: 1,
        batchNo: '',
        firstQty: 4,
      })
      await setSubmitFlag('PD7', true)
    } else if (counted !== 'nothing')
      await modifyInformation('stocktakingDetail', { firstQty: 3 }, { skuId: 1, batchNo: '' })
    app.replies['InvStockcountManagement/Paging'] = lines(5, 9)
    await app.sync({ stocktaking: '' }, mode)
    expect((await app.rows('stocktakingDetail')).map((line) => line.firstQty)).toEqual(quantities)
  },
)

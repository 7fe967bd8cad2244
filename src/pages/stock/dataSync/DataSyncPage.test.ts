import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { momentText } from '@/common'
import { insertSql, selectInformation } from '@/localdb'
import { events } from '@/platform'
import { countedPlaces } from '@/stocktaking'
import { state } from '@/store'
// Registers where its keys are stored.
import '@/sync'
import { useLocalDatabase } from '#test/localDatabase'
import { openPage, storeUser } from '#test/openPage'

let page: Awaited<ReturnType<typeof openPage>>
let stop = () => {}
const asked = vi.fn()

beforeEach(() => {
  useLocalDatabase()
  asked.mockReset()
  stop = events.on('syncData', asked)
})
afterEach(() => {
  stop()
  page.close()
  state.downLoadTaskCache.status = 0
})

test('each ticked kind of data is downloaded from its last date for the chosen warehouse', async () => {
  await insertSql('record', [
    { tableName: 'product', stockId: 0, date: '2026-12-01T08:00:00.000Z' },
    { tableName: 'product', stockId: 21, date: '2026-12-02T08:00:00.000Z' },
    { tableName: 'brand', stockId: 0, date: '2026-12-03T08:00:00.000Z' },
  ])
  const downloadedFor = { product: '1/3/101', brand: '1/4/101' }
  const stocks = { items: [{ id: 21, stockCode: 'C21', stockName: '人民路店仓' }], totalCount: 1 }
  page = await openPage('pages/inv/dataSync/dataSync', {
    storage: { downloadedFor },
    replies: { 'StockManagement/GetAllForSelect': stocks },
  })
  await vi.waitFor(() => page.find(momentText('2026-12-01T08:00:00Z')))
  await page.tap('下载')
  expect(page.text()).toContain('请选择需要同步的资料')

  await page.tap('全部仓库', '人民路店仓')
  await vi.waitFor(() => page.find(momentText('2026-12-02T08:00:00Z')))
  await page.tap('品牌资料', '商品资料', '下载')
  const kind = (value: string, date: string) => expect.objectContaining({ value, date })
  expect(asked).toHaveBeenCalledWith([kind('product', '2026-12-02T08:00:00.000Z'), kind('brand', '')], {
    stockId: 21,
    shopId: 0,
    stocktakingDtlType: 'app',
  })
})

test('kinds of data that were complete when a download was paused show their dates', async () => {
  const record = (tableName: string, day: number) =>
    insertSql('record', { tableName, stockId: 0, date: `2026-12-0${day}T08:00:00.000Z` })
  await record('stock', 2)
  page = await openPage('pages/inv/dataSync/dataSync', {
    storage: { downloadedFor: { stock: '1/3/101', brand: '1/3/101' } },
  })
  await vi.waitFor(() => page.find(momentText('2026-12-02T08:00:00Z')))
  state.downLoadTaskCache.status = 1
  await record('brand', 3)
  state.downLoadTaskCache.status = 0
  await vi.waitFor(() => page.find(momentText('2026-12-03T08:00:00Z')))
})

test('downloading count orders asks whose lines are preferred, and forgets a cancelled choice', async () => {
  const CurrentShop = { id: 11, name: '人民路店', code: 'S11', stockId: 21, stockName: '人民路店仓' }
  page = await openPage('pages/inv/dataSync/dataSync', { user: storeUser, storage: { CurrentShop } })
  await page.tap('盘点单', '下载', '以后台明细为准', '取消')
  expect(asked).not.toHaveBeenCalled()
  await page.tap('下载')
  expect(document.querySelector('[aria-pressed="true"]')?.textContent).toContain('以本机明细为准')
  await page.tap('以后台明细为准', '确定')
  expect(asked).toHaveBeenCalledWith([expect.anything()], { stockId: 21, shopId: 11, stocktakingDtlType: 'pc' })
})

test('清除历史 deletes ticked kinds of data, and the lines of orders, but nothing during a download', async () => {
  await insertSql('brand', { id: 1, groupId: 1 })
  await insertSql('stocktaking', { id: 7, billCode: 'PD7' })
  await insertSql('stocktakingDetail', { billCode: 'PD7', skuId: 1 })
  await insertSql('stocktakingSentLine', {
    billCode: 'PD7',
    locationCode: '',
    skuId: 1,
    batchNo: '',
    firstQty: 2,
    taken: 2,
  })
  await insertSql('record', [
    { tableName: 'stocktaking', date: '2026-12-01' },
    { tableName: 'brand', date: '2026-12-01' },
  ])
  page = await openPage('pages/inv/dataSync/dataSync')
  await page.tap('盘点单')
  state.downLoadTaskCache.status = 1
  await page.tap('清除历史')
  expect(page.text()).toContain('当前正在同步中, 请等待同步完成')

  state.downLoadTaskCache.status = 0
  await page.tap('清除历史', '确定')
  await vi.waitFor(() => page.find('清除成功'))
  expect([await selectInformation('stocktaking'), await selectInformation('stocktakingDetail')]).toEqual([[], []])
  // Else the order could never be sent from here again: what was submitted would count as changed.
  expect(await countedPlaces('PD7')).toEqual([])
  expect(await selectInformation('record')).toMatchObject([{ tableName: 'brand' }])
  expect(await selectInformation('brand')).toHaveLength(1)
  await page.tap('清除历史')
  expect(page.text()).toContain('请选择需要清除的历史数据')
})

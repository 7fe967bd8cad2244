import { expect, test, vi } from 'vitest'
import { momentText } from '@/common'
import { insertSql, modifyInformation } from '@/localdb'
import { addLinesFromOffice, setSubmitFlag } from '@/stocktaking'
import { noConnection } from '#test/openPage'
import {
  backEndLines,
  header,
  lineOf,
  open as openPage,
  page,
  sent,
  service,
  settled,
  stored,
} from '#test/stocktakingOrder'

/* An order that was counted, sent and taken back, since it needs a second count. */

const step = (checkResult: string, time = Date.now() + 60_000) => ({
  checkResult,
  userName: '张文',
  createdTime: new Date(time).toISOString(),
})
const reviewed = (time?: number) => ({
  'AuditLog/GetAuditFlowLog': [step('创建', 0), step('送审', time), step('反送审', time)],
})
const review = reviewed()
const twice = { ...header, secondCountEnabled: true }

/** Submits what is here, and comes back after the review. */
async function open(more: object, there: ReturnType<typeof lineOf>[]) {
  await openPage({ [`${service}/Get`]: { ...header, ...more }, [`${service}/AppUpdate`]: null })
  await page.tap('提交', '追加', '确定')
  await settled(() => expect(sent('AppUpdate')).toHaveLength(1))
  await page.settle()
  page.close()
  await openPage({
    ...reviewed(Date.now()),
    [`${service}/Get`]: { ...twice, ...more },
    [`${service}/Paging`]: backEndLines(there),
    [`${service}/PagingZoning`]: backEndLines(there),
    [`${service}/AppAddAllSkuUpdate`]: null,
    [`${service}/OperateDtl`]: null,
  })
}

test('the second count begins at 0, for all devices, unless only a number is corrected', async () => {
  await insertSql('stocktakingDetail', lineOf(1, 4))
  await open({}, [lineOf(1, 4)])
  await settled(() => page.find('此单需要复盘，第二次盘点从 0 开始'))
  await page.tap('扫描')
  await settled(() => page.find('还没有人开始复盘：清除各设备已提交的 4 件，包括同事的'))
  for (const name of ['全部清零', '同事已清零', '只改数量']) page.find(name)
  page.replies[`${service}/Paging`] = backEndLines([lineOf(1, 0)])
  await page.tap('还没有人开始复盘：清除各设备已提交的 4 件，包括同事的')
  await settled(async () => expect(await stored('firstQty')).toEqual([[0]]))
  expect(sent('AppAddAllSkuUpdate')).toEqual([{ id: 7, ouId: 3 }])
  await settled(() => page.find('反扫描(删除)'))
})

test('a second count on a later day can be compared with the stock of that day', async () => {
  await insertSql('stocktakingDetail', lineOf(1, 3))
  const invTime = new Date(2026, 0, 5, 18, 2).toISOString()
  let there = { ...twice, invTime, firstCountDate: invTime }
  await open({ invTime, firstCountDate: invTime }, [lineOf(1, 3)])
  Object.assign(page.replies, {
    [`${service}/Get`]: () => there,
    [`${service}/Update`]: ({ fields }: { fields: typeof there }) => (there = { ...there, ...fields }),
  })
  await settled(() => page.find('此单需要复盘，第二次盘点从 0 开始'))
  await page.tap('扫描')
  await settled(() => page.find('还没有人开始复盘：清除各设备已提交的 3 件，包括同事的'))
  await page.tap('还没有人开始复盘：清除各设备已提交的 3 件，包括同事的')
  await settled(() => page.find(`盘点开始时间还是 ${momentText(invTime)}，改为现在？`))
  expect(sent('AppAddAllSkuUpdate')).toEqual([])
  await page.tap('改为现在')
  await settled(() => expect(sent('AppAddAllSkuUpdate')).toHaveLength(1))
  const today = new Date().toDateString()
  expect([there.invTime, there.firstCountDate].map((time) => new Date(time).toDateString())).toEqual([today, today])
  await settled(() => page.find('反扫描(删除)'))
})

test('a user about to start a second count at 0 reads how many unsubmitted pieces will be lost', async () => {
  await insertSql('stocktakingDetail', lineOf(1, 4))
  await open({}, [lineOf(1, 4)])
  await settled(() => page.find('此单需要复盘，第二次盘点从 0 开始'))
  // Without a network nobody is asked.
  await modifyInformation('stocktakingDetail', { firstQty: 34 }, { skuId: 1 })
  await page.tap('扫描')
  await settled(() => page.find('包括同事的。本机还没有提交的 30 件也会清除'))
})

test('a user who only corrects a number continues with the quantities of the first count', async () => {
  await insertSql('stocktakingDetail', lineOf(1, 4))
  await open({}, [lineOf(1, 4)])
  await settled(() => page.find('此单需要复盘，第二次盘点从 0 开始'))
  await page.tap('扫描')
  await settled(() => page.find('只改数量'))
  await page.tap('只改数量')
  await settled(() => page.find('反扫描(删除)'))
  expect([await stored('firstQty'), sent('AppAddAllSkuUpdate')]).toEqual([[[4]], []])
})

test('a user who has counted nothing yet can join the second count that a colleague has begun', async () => {
  await openPage({ ...review, [`${service}/Get`]: twice, [`${service}/Paging`]: backEndLines([lineOf(1, 46)]) })
  await settled(() => page.find('此单需要复盘，第二次盘点从 0 开始'))
  await page.tap('扫描')
  await settled(() => page.find('不清除，在已提交的 46 件上继续'))
  page.find('全部清零')
  await page.tap('同事已清零，或只改数量')
  await settled(() => page.find('反扫描(删除)'))
  expect(sent('AppAddAllSkuUpdate')).toEqual([])
})

test('a user who starts counting at once on a slow network is asked once about the second count', async () => {
  let delay = 1300
  await openPage({
    'AuditLog/GetAuditFlowLog': () =>
      new Promise((resolve) => setTimeout(() => resolve(review['AuditLog/GetAuditFlowLog']), delay)),
    [`${service}/Get`]: twice,
    [`${service}/Paging`]: backEndLines([lineOf(1, 46)]),
  })
  // The tap sends another request, whose answer arrives after that of the page's first one.
  delay = 3000
  await page.tap('手工添加')
  await vi.waitFor(() => page.find('不清除，在已提交的 46 件上继续'))
  await page.tap('同事已清零，或只改数量')
  // The answer to the tap arrives after the choice, and doesn't raise the question again.
  await vi.waitFor(() => expect(page.isAsked()).toBe(false))
  await page.stack.back()
  await settled(() => page.find('手工添加'))
  expect(page.text()).not.toContain('从 0 开始')
})

test('this device keeps only its unsubmitted pieces when a colleague has restarted the count', async () => {
  await addLinesFromOffice('PD7', [lineOf(1, 4), lineOf(2, 1)])
  await modifyInformation('stocktakingDetail', { firstQty: 6 }, { skuId: 1 })
  await openPage({ [`${service}/Paging`]: backEndLines([lineOf(1, 0), lineOf(2, 0)]) })
  await settled(() => page.find('此单已重新开始盘点，本机还有之前提交过的 5 件'))
  await page.tap('从 0 开始')
  await settled(() => page.find('同事已重新加载商品：只去掉本机之前提交的 5 件'))
  await page.tap('同事已重新加载商品：只去掉本机之前提交的 5 件')
  await settled(async () => expect(await stored('firstQty')).toEqual([[2], [0]]))
  await page.tap('提交', '覆盖', '确定')
  await settled(() =>
    expect(sent('AppUpdate')).toMatchObject([{ dtlCreateDtoList: [{ firstQty: 2 }, { firstQty: 0 }] }]),
  )
})

test('each device sets its own zones to 0 and unfreezes them in a second count by zones', async () => {
  await insertSql('stocktakingDetail', [lineOf(1, 4, { locationCode: 'A' }), lineOf(2, 3, { locationCode: 'A' })])
  await insertSql('stocktakingZoneRecord', { billCode: 'PD7', locationCode: 'A', selected: 1, frozen: 0 })
  await open({ zoning: true }, [lineOf(1, 4, { locationCode: 'A-D1' }), lineOf(2, 3, { locationCode: 'A-D1' })])
  await setSubmitFlag('PD7', true)
  await settled(() => page.find('此单需要复盘，第二次盘点从 0 开始'))
  await page.tap('从 0 开始')
  await settled(() => page.find('本机分区已提交的 7 件不再计入；重新盘点后请用“覆盖”提交'))
  await page.tap('分区清零')
  await settled(async () =>
    expect(await stored('firstQty', 'firstLockingStatus')).toEqual([
      [0, 0],
      [0, 0],
    ]),
  )
  expect(sent('OperateDtl')).toMatchObject([{ isUnFrozenLocationCodes: ['A-D1'] }])
  await settled(() => expect(page.text()).not.toContain('此单需要复盘'))
})

test("an old count isn't taken for the second one if the goods fail to reload on this device", async () => {
  await insertSql('stocktakingDetail', lineOf(1, 4))
  await open({}, [lineOf(1, 4)])
  await settled(() => page.find('此单需要复盘，第二次盘点从 0 开始'))
  await page.tap('扫描')
  await settled(() => page.find('还没有人开始复盘：清除各设备已提交的 4 件，包括同事的'))
  page.replies[`${service}/Paging`] = noConnection
  await page.tap('还没有人开始复盘：清除各设备已提交的 4 件，包括同事的')
  await settled(() => expect(sent('AppAddAllSkuUpdate')).toHaveLength(1))
  await page.settle()
  page.replies[`${service}/Paging`] = backEndLines([lineOf(1, 0)])
  await page.tap('扫描')
  await settled(() => page.find('同事已重新加载商品：只去掉本机之前提交的 4 件'))
})

test('a second count keeps a coat found since the first one, even if another coat was removed', async () => {
  const coats = (...codes: string[]) => ({ uniqueMgt: true, productUniqueCode: codes.join() })
  await addLinesFromOffice('PD7', [lineOf(1, 2, coats('C1', 'C2'))])
  await modifyInformation('stocktakingDetail', { productUniqueCode: ['C1', 'C3'] }, { skuId: 1 })
  await openPage({ [`${service}/Paging`]: backEndLines([lineOf(1, 0)]) })
  await settled(() => page.find('此单已重新开始盘点，本机还有之前提交过的 2 件'))
  await page.tap('从 0 开始')
  await settled(() => page.find('同事已重新加载商品：只去掉本机之前提交的 2 件'))
  await page.tap('同事已重新加载商品：只去掉本机之前提交的 2 件')
  await settled(async () => expect(await stored('firstQty', 'productUniqueCode')).toEqual([[1, 'C3']]))
})

test("an interrupted submission of the first count isn't continued in the second count", async () => {
  await insertSql('stocktakingDetail', lineOf(1, 4))
  await openPage({ [`${service}/AppUpdate`]: noConnection })
  await page.tap('提交', '追加', '确定')
  await settled(() => page.find('上次提交中断，已提交 0/1 页'))
  page.close()
  // The device has counted since, but not submitted.
  await modifyInformation('stocktakingDetail', { firstQty: 5 }, { skuId: 1 })
  await openPage({ ...review, [`${service}/Get`]: twice, [`${service}/Paging`]: backEndLines([lineOf(1, 2)]) })
  await settled(() => page.find('此单需要复盘，第二次盘点从 0 开始'))
  await page.tap('继续')
  await settled(() => page.find('同事已重新加载商品：只去掉本机之前提交的 4 件'))
  await page.tap('同事已重新加载商品：只去掉本机之前提交的 4 件')
  await settled(async () => expect(await stored('firstQty')).toEqual([[1]]))
  await page.settle()
  expect(sent('AppUpdate')).toEqual([])
  expect(page.text()).not.toContain('上次提交中断')
})

/** A colleague's count was sent and taken back: what is here has never been submitted. */
const reviewedAt = (time: number) =>
  openPage({
    'AuditLog/GetAuditFlowLog': [step('创建', 0), step('送审', time), step('反送审', time)],
    [`${service}/Get`]: twice,
  })

test('unsubmitted pieces get into a second count only after a question, asked once per review', async () => {
  await insertSql('stocktakingDetail', lineOf(1, 3))
  const hourAgo = Date.now() - 3_600_000
  await reviewedAt(hourAgo)
  await settled(() => page.find('此单需要复盘，第二次盘点从 0 开始'))
  await page.tap('提交')
  await settled(() => page.find('本机还没有提交的 3 件是这次盘点的，在此基础上继续'))
  await page.tap('继续盘点')
  await settled(() => page.find('追加'))
  page.close()

  await reviewedAt(hourAgo)
  await page.tap('提交')
  await settled(() => page.find('追加'))
  page.close()

  await reviewedAt(Date.now() + 60_000)
  await settled(() => page.find('此单需要复盘，第二次盘点从 0 开始'))
  await page.tap('提交')
  await settled(() => page.find('本机还没有提交的 3 件是上次盘点的：本机数量全部清零'))
  await page.tap('本机还没有提交的 3 件是上次盘点的：本机数量全部清零')
  await settled(async () => expect(await stored('firstQty')).toEqual([[0]]))
  await page.settle()
  expect(sent('AppUpdate')).toEqual([])
})

test('an offline count is submitted only once it is known whether the order was reviewed since', async () => {
  await insertSql('stocktakingDetail', lineOf(1, 3))
  await reviewedAt(Date.now() - 3_600_000)
  const log = page.replies['AuditLog/GetAuditFlowLog']
  page.close()
  await openPage({ 'AuditLog/GetAuditFlowLog': noConnection(), [`${service}/Get`]: twice })
  await page.tap('提交')
  await page.settle()
  expect(page.text()).not.toContain('追加')
  page.replies['AuditLog/GetAuditFlowLog'] = log
  await page.tap('提交')
  await settled(() => page.find('本机还没有提交的 3 件是上次盘点的：本机数量全部清零'))
})

test('pieces counted in the second count are submitted without asking which count they belong to', async () => {
  await reviewedAt(Date.now() - 3_600_000)
  await page.settle()
  page.close()
  await insertSql('stocktakingDetail', lineOf(1, 3))
  await reviewedAt(Date.now() - 3_600_000)
  await page.tap('提交')
  await settled(() => page.find('追加'))
})

test('zones that were never submitted also start a second count at 0, if the user wants that', async () => {
  await insertSql('stocktakingDetail', lineOf(1, 3, { locationCode: 'A' }))
  await insertSql('stocktakingZoneRecord', { billCode: 'PD7', locationCode: 'A', selected: 1, frozen: 0 })
  await openPage({ ...review, [`${service}/Get`]: { ...twice, zoning: true }, [`${service}/OperateDtl`]: null })
  await settled(() => page.find('此单需要复盘，第二次盘点从 0 开始'))
  await page.tap('提交')
  await settled(() => page.find('分区清零'))
  await page.tap('分区清零')
  await settled(async () => expect(await stored('firstQty')).toEqual([[0]]))
})

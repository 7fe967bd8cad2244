import { expect, test } from 'vitest'
import { deleteInformation, insertSql, insertSqlBatch, modifyInformation, selectInformation } from '@/localdb'
import { addLinesFromOffice, setSubmitFlag } from '@/stocktaking'
import { noConnection, openPage, refused, type Sent } from '#test/openPage'
import { storage } from '#test/storage'
import {
  backEndLines,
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

test('an interrupted submission is finished with the same pages before newer counts are sent', async () => {
  await insertSqlBatch(
    'stocktakingDetail',
    Array.from({ length: 1001 }, (_, index) => lineOf(index + 1, 2)),
  )
  await open()
  page.replies[`${service}/AppUpdate`] = () => (sent('AppUpdate').length === 2 ? noConnection() : null)
  await page.tap('提交', '追加', '确定')
  await settled(() => page.find('上次提交中断，已提交 1/3 页'))
  expect(await isSubmitted()).toBe(false)

  await page.tap('增加')
  await settled(async () => expect(await selectInformation('stocktakingDetail', { firstQty: 3 })).toHaveLength(1))
  const arrived = (await selectInformation('stocktakingDetail')).map(({ skuId, firstQty }) => lineOf(skuId, firstQty))
  page.replies[`${service}/Paging`] = ({ fields }: Sent) => ({
    pagedResultDtoList: { items: arrived.slice(Number(fields.skipCount)).slice(0, 500), totalCount: 1001 },
  })
  await page.tap('继续')
  await settled(() => page.find('提交(追加)成功'))
  const all = sent('AppUpdate').map(({ currentPage, pages, requestSign, dtlCreateDtoList }) => ({
    currentPage,
    pages,
    requestSign,
    lines: dtlCreateDtoList as { firstQty: number }[],
  }))
  const pages = all.slice(0, 4)
  expect(pages.map(({ currentPage, lines }) => [currentPage, lines.length])).toEqual([
    [1, 500],
    [2, 500],
    [2, 500],
    [3, 1],
  ])
  expect(pages[2]).toEqual(pages[1])
  expect(new Set(pages.map((one) => one.requestSign)).size).toBe(1)

  // The piece that was counted meanwhile is sent automatically, without the others.
  const added = all.slice(4).flatMap(({ lines }) => lines)
  expect(added.reduce((sum, { firstQty }) => sum + firstQty, 0)).toBe(1)
  expect(await isSubmitted()).toBe(true)

  // A number that has become smaller can't be added.
  await page.tap('减少', '减少', '提交', '确定')
  await settled(() =>
    page.find('1 款的数量比上次提交时少了 2 件。追加只会增加，它们会保持上次提交的数量；要改少，请用覆盖。'),
  )
  await page.tap('取消')

  // A replacement would take a colleague's piece away.
  arrived[1000] = lineOf(1001, 3)
  await page.tap('提交', '确定')
  await settled(() =>
    page.find('1 款少了 2 件，追加不会改少。要改少：追加后到数据同步下载盘点单，选“以后台明细为准”，减 2 件后覆盖。'),
  )
  await page.tap('取消')
})

test('after an interruption, one tap submits all pieces once, even if the order was sent and taken back', async () => {
  await insertSql('stocktakingDetail', lineOf(1, 5))
  await open({ [`${service}/AppUpdate`]: noConnection() })
  await page.tap('提交', '追加', '确定')
  await settled(() => page.find('上次提交中断，已提交 0/1 页'))
  await page.tap('增加')
  await settled(async () => expect(await stored('firstQty')).toEqual([[6]]))

  // The office has sent the order, and a colleague takes it back before this page has loaded it again.
  let reads = 0
  Object.assign(page.replies, {
    [`${service}/AppUpdate`]: refused('单据PD7已送审，不能提交'),
    [`${service}/Get`]: () => ({ ...header, firstCheckStatus: reads++ ? 0 : 1 }),
  })
  await page.tap('继续')
  await settled(() => page.find('当前单据审核状态已发生变化, 确认刷新数据?'))
  await page.tap('确定')
  await settled(() => expect(reads).toBe(2))
  await page.settle()
  // The page of lines may have arrived the first time. If it were given up, its pieces would be added twice.
  expect(page.text()).not.toContain('上次中断的提交无法继续')

  Object.assign(page.replies, { [`${service}/AppUpdate`]: null, [`${service}/Paging`]: backEndLines([lineOf(1, 5)]) })
  await page.tap('继续')
  await settled(async () => expect(await isSubmitted()).toBe(true))
  const pages = sent('AppUpdate').map(({ requestSign, dtlCreateDtoList }) => ({
    requestSign,
    qty: (dtlCreateDtoList as { firstQty: number }[])[0].firstQty,
  }))
  expect(pages.map(({ qty }) => qty)).toEqual([5, 5, 5, 1])
  expect(new Set(pages.map(({ requestSign }) => requestSign)).size).toBe(2)
})

test("before colleagues' pieces are replaced, the user reads how many", async () => {
  await insertSql('stocktakingDetail', [lineOf(1, 2), lineOf(2, 0)])
  await open({ [`${service}/Paging`]: backEndLines([lineOf(1, 0), lineOf(2, 6)]) })
  await page.tap('提交', '覆盖', '确定')
  await settled(() => page.find('同事已经提交了其中 1 款，共 6 件。覆盖会用本机的数量替换它们；要加在一起，请用追加。'))
  await page.tap('取消')
  expect(sent('AppUpdate')).toEqual([])
})

test('a submission that replaces counts sends 0 for other batches of the same goods', async () => {
  const batch = (skuId: number, batchNo: string, invQty: number, firstQty = 0) => ({
    ...lineOf(skuId, firstQty, { lotMgt: true, batchNo }),
    invQty,
  })
  await insertSql('stocktakingDetail', lineOf(1, 6, { lotMgt: true, batchNo: 'B' }))
  await open({
    [`${service}/Paging`]: backEndLines([batch(1, 'A', 2), batch(1, 'B', 4), batch(1, '', 1), batch(2, 'A', 3)]),
  })
  await page.tap('提交', '覆盖', '确定')
  await settled(async () => expect(await isSubmitted()).toBe(true))
  const lines = sent('AppUpdate').flatMap(({ dtlCreateDtoList }) => dtlCreateDtoList as ReturnType<typeof batch>[])
  expect(lines.map(({ skuId, batchNo, firstQty }) => [skuId, batchNo, firstQty])).toEqual([
    [1, 'B', 6],
    [1, 'A', 0],
  ])
})

test('a user is warned before sending or adding if submitted pieces are missing from the order', async () => {
  await addLinesFromOffice('PD7', [lineOf(1, 2), lineOf(2, 4)])
  // A colleague has loaded the goods anew, and counted the second.
  await open({ [`${service}/Paging`]: backEndLines([lineOf(1, 0), lineOf(2, 5)]) })
  await setSubmitFlag('PD7', true)
  await page.tap('送审')
  await settled(() => page.find('本机提交过的 1 款 2 件已不在单据里，可能有人重新加载了商品，或覆盖了它们。'))
  await page.tap('返回盘点', '提交', '追加', '确定')
  await settled(() =>
    page.find(
      '本机提交过的 1 款 2 件已不在单据里，可能有人重新加载了商品，或覆盖了它们。追加只加上新的数量；要恢复本机的数量，请用覆盖。',
    ),
  )
  await page.tap('取消')
  expect([sent('Send'), sent('AppUpdate')]).toEqual([[], []])
})

test('submitted goods with decimals in two batches are found on the order without a question', async () => {
  const batches = [0.7, 0.1].map((qty, index) => lineOf(1, qty, { lotMgt: true, batchNo: `B${index}` }))
  await addLinesFromOffice('PD7', batches)
  await open({ [`${service}/Paging`]: backEndLines(batches) })
  await setSubmitFlag('PD7', true)
  await page.tap('送审')
  await settled(() => expect(sent('Send')).toHaveLength(1))
})

test('only the new decimals of a submitted line are added, without a rounding error', async () => {
  await addLinesFromOffice('PD7', [lineOf(1, 0.5)])
  await open({ [`${service}/Paging`]: backEndLines([lineOf(1, 0.5)]) })
  await modifyInformation('stocktakingDetail', { firstQty: 0.8 }, { skuId: 1 })
  await page.tap('提交', '追加', '确定')
  await settled(async () => expect(await isSubmitted()).toBe(true))
  expect(sent('AppUpdate')).toMatchObject([{ dtlCreateDtoList: [{ firstQty: 0.3 }] }])
})

test('lines from the back end count as submitted, and replacing a deleted line is asked about', async () => {
  await addLinesFromOffice('PD7', [lineOf(1, 2), lineOf(2, 4)])
  await open({ [`${service}/Paging`]: backEndLines([lineOf(1, 3), lineOf(2, 9)]) })
  await page.tap('增加')
  await settled(async () => expect(await stored('firstQty')).toEqual([[2], [5]]))
  await page.tap('送审')
  await settled(() => page.find('本机有 1 件盘点数据没有提交。'))
  await page.tap('返回盘点', '提交', '追加', '确定')
  await settled(async () => expect(await isSubmitted()).toBe(true))
  expect(sent('AppUpdate')).toMatchObject([{ dtlCreateDtoList: [{ firstQty: 0 }, { firstQty: 1 }] }])

  // Colleagues have added pieces, and the lines were loaded from the back end again.
  await addLinesFromOffice('PD7', [lineOf(1, 3), lineOf(2, 9)], 'outsideZones')
  await page.tap('送审')
  await settled(() => expect(sent('Send')).toHaveLength(1))

  await deleteInformation('stocktakingDetail', { skuId: 2 })
  page.replies[`${service}/Paging`] = backEndLines([lineOf(1, 3), lineOf(2, 11)])
  await page.tap('提交', '覆盖', '确定')
  await settled(() => page.find('同事已经提交了其中 1 款，共 2 件。覆盖会用本机的数量替换它们；要加在一起，请用追加。'))
  await page.tap('取消')
})

test('a device that has counted nothing shows what others have submitted, and can send the order', async () => {
  await show(
    openPage(`${route}?id=7&billCode=PD7&type=1`, {
      replies: {
        ...usual,
        [`${service}/Paging`]: backEndLines([
          { ...lineOf(1, 6), invQty: 6 },
          { ...lineOf(2, 0), invQty: 4 },
        ]),
      },
    }),
  )
  await settled(() => page.find('各设备已提交的盘点数据'))
  await page.tap('送审')
  await settled(() =>
    page.find('有库存的商品中，1 款 4 件盘点数为 0 或还没有盘点。生效后库存变为 0，包括同事没提交的，和另开单盘的。'),
  )
  expect(sent('Send')).toEqual([])
  await page.tap('仍然送审')
  await settled(() => expect(sent('Send')).toHaveLength(1))
})

test('an order counted by others shows 送审 from the start, so nobody taps 提交 by mistake', async () => {
  const main = new Set<string>()
  const watcher = new MutationObserver(() => {
    const button = document.querySelector('.page-foot .main')
    if (button) main.add(button.textContent.trim())
  })
  watcher.observe(document, { subtree: true, childList: true, attributes: true })
  await open({ [`${service}/Paging`]: backEndLines([lineOf(1, 3)]) })
  await settled(() => expect([...main].at(-1)).toBe('送审'))
  await page.settle()
  watcher.disconnect()
  expect([...main]).toEqual(['送审'])
})

test('an auditor sees the submitted quantities and any later changes, even without own counts', async () => {
  await addLinesFromOffice('PD7', [lineOf(1, 0)])
  const audited = { ...header, firstCheckStatus: 1 }
  await show(
    openPage(`${route}?id=7&billCode=PD7&type=1`, {
      replies: {
        ...usual,
        [`${service}/Get`]: audited,
        [`${service}/Paging`]: backEndLines([lineOf(1, 3)]),
        [`${service}/Audit`]: null,
      },
    }),
  )
  await settled(() => page.find('各设备已提交的盘点数据'))
  expect(document.querySelector('.goods b')?.textContent).toBe('3')
  // A colleague takes the order back, changes what it covers, and submits it once more.
  page.replies[`${service}/Paging`] = backEndLines([lineOf(1, 1003)])
  page.replies[`${service}/Get`] = { ...audited, scopeName: '全部商品' }
  await page.tap('审核')
  await settled(() => page.find('上衣 白,M 3 → 1003'))
  expect(page.text()).toContain('盘点范围 实盘商品 → 全部商品')
  expect(sent('Audit')).toEqual([])
  await page.tap('仍然审核')
  await settled(() => expect(sent('Audit')).toHaveLength(1))
})

test("header fields that were unknown offline don't count as changes when the order is sent", async () => {
  await insertSql('stocktaking', { ...header, scopeId: undefined, scopeName: undefined })
  await insertSql('stocktakingDetail', lineOf(1, 3))
  await open({ [`${service}/Get`]: noConnection() })
  page.replies[`${service}/Get`] = header
  await page.tap('提交', '覆盖', '确定')
  await settled(() => page.find('提交(覆盖)成功'))
  page.replies[`${service}/Paging`] = backEndLines([lineOf(1, 3)])
  await page.tap('送审')
  await settled(() => expect(sent('Send')).toHaveLength(1))
})

test('a user who sends an order is told how many pieces others submitted that this device lacks', async () => {
  await addLinesFromOffice('PD7', [lineOf(1, 2)])
  await setSubmitFlag('PD7', true)
  await open({ [`${service}/Paging`]: backEndLines([lineOf(1, 2), lineOf(2, 3)]) })
  await page.tap('送审')
  await settled(() => page.find('同事在其他设备上提交了 3 件'))
  expect(sent('Send')).toEqual([])
  await page.tap('返回盘点')
})

test('a user who sends an order is told that a colleague is still correcting a zone', async () => {
  const zoneLine = (zoningName: string, firstLockingStatus: number) =>
    lineOf(1, 4, { locationCode: `${zoningName}-D2`, zoningName, firstLockingStatus, firstLockingPersonnel: '李敏' })
  await open({
    [`${service}/Get`]: { ...header, zoning: true },
    [`${service}/PagingZoning`]: backEndLines([zoneLine('A', 0), zoneLine('B', 1)]),
  })
  await page.tap('送审')
  await settled(() => page.find('同事解冻了分区 A（李敏），可能还在修改：现在送审的是修改前的数量。'))
  await page.tap('返回盘点')
  expect(sent('Send')).toEqual([])
})

test('a user who sends an order is told of zones submitted from two devices, and of no others', async () => {
  const zoneLine = (skuId: number, qty: number, zoningName: string, device: string) =>
    lineOf(skuId, qty, { locationCode: `${zoningName}-${device}`, zoningName, firstLockingStatus: 1 })
  await open({
    [`${service}/Get`]: { ...header, zoning: true },
    [`${service}/PagingZoning`]: backEndLines([
      zoneLine(1, 100, 'A4', 'D2'),
      zoneLine(2, 20, 'A4', 'D2'),
      zoneLine(1, 300, 'a4', 'D3'),
      zoneLine(1, 7, 'B', 'D2'),
      zoneLine(1, 0, 'B', 'D3'),
      lineOf(3, 0, { locationCode: 'B-D2', zoningName: 'B', firstLockingStatus: 1, invQty: 9 }),
    ]),
  })
  await page.tap('送审')
  // Even with dozens of zones, the goods that fall to 0 stay in sight.
  await settled(() => page.find('和另开单盘的。\n分区 A4 来自 2 台设备：120 件、300 件，会加在一起。'))
  expect(page.text()).not.toContain('分区 B')
  await page.tap('仍然送审')
  await settled(() => expect(sent('Send')).toHaveLength(1))
})

test('zones left out of a submission, and coats that another zone has, are reported before sending', async () => {
  const coats = { uniqueMgt: true, productUniqueCode: 'C1,C2,C3,C4' }
  await insertSql('stocktakingDetail', [
    lineOf(1, 4, { ...coats, locationCode: 'A' }),
    lineOf(2, 5, { locationCode: 'B' }),
  ])
  await insertSql(
    'stocktakingZoneRecord',
    ['A', 'B'].map((locationCode) => ({
      billCode: 'PD7',
      locationCode,
      selected: locationCode === 'A' ? 1 : 0,
      frozen: 0,
    })),
  )
  await open({
    [`${service}/Get`]: { ...header, zoning: true },
    [`${service}/PagingZoning`]: backEndLines([{ ...lineOf(1, 3), uniqueMgt: true, locationCode: 'A-D1' }]),
  })
  await page.tap('提交', '覆盖', '确定')
  await settled(() => page.find('冻结成功'))
  await page.tap('送审')
  await settled(() => page.find('本机有 5 件盘点数据没有提交。所在分区: B'))
  expect(page.text()).toContain('本机分区中有 1 件没有计入')
  await page.tap('返回盘点')
  expect(sent('Send')).toEqual([])
})

test('a submission that is refused for good is given up, and the counts stay', async () => {
  await insertSqlBatch(
    'stocktakingDetail',
    Array.from({ length: 501 }, (_, index) => lineOf(index + 1, 2)),
  )
  await open()
  page.replies[`${service}/AppUpdate`] = ({ fields }: { fields: { currentPage: number } }) =>
    fields.currentPage === 2 ? refused('商品已停用') : null
  await page.tap('提交', '覆盖', '确定')
  await settled(() => page.find('继续'))
  await page.tap('继续')
  await settled(() => page.find('上次中断的提交无法继续。放弃它，按现在的盘点数据重新提交吗？盘点数据不会丢失。'))
  page.replies[`${service}/AppUpdate`] = null
  let arrived = 500
  page.replies[`${service}/Paging`] = ({ fields }: Sent) => {
    const items = Array.from({ length: arrived }, (_, index) => lineOf(index + 1, 2))
    return { pagedResultDtoList: { items: items.slice(Number(fields.skipCount)).slice(0, 500), totalCount: arrived } }
  }
  await page.tap('确定')
  await settled(() => page.find('请选择数据提交模式!'))
  await page.tap('确定')
  await settled(() => page.find('提交(覆盖)成功'))
  expect(sent('AppUpdate').map(({ currentPage, isDeleteDtlBySku }) => [currentPage, isDeleteDtlBySku])).toEqual([
    [1, true],
    [2, true],
    [2, true],
    [1, true],
    [2, true],
  ])
  expect(await stored('firstQty')).toHaveLength(501)
  arrived = 501
  await page.tap('送审')
  await settled(() => expect(sent('Send')).toMatchObject([{ ids: [7], checkResult: 1, moduleUrl: 'stocktakingOrder' }]))
})

test('a submission that fails again continues by replacing, because its pieces may have arrived', async () => {
  await insertSql('stocktakingDetail', lineOf(1, 9))
  await open({ [`${service}/AppUpdate`]: refused('服务器内部错误！', 500) })
  await page.tap('提交', '追加', '确定')
  await settled(() => page.find('上次提交中断，已提交 0/1 页'))
  page.replies[`${service}/Paging`] = backEndLines([lineOf(1, 9)])
  await page.tap('继续')
  await settled(() => page.find('可能已经提交，所以会用“覆盖”提交。'))
  await page.tap('确定')
  await settled(() => page.find('单据里已有其中 1 款，共 9 件，可能就是刚才中断的提交。'))
  // The user hesitates, and can still go on.
  await page.tap('取消')
  await settled(() => page.find('上次提交中断，已提交 0/1 页'))
  await page.tap('继续', '确定')
  await settled(() => page.find('仍然覆盖'))
  page.replies[`${service}/AppUpdate`] = null
  await page.tap('仍然覆盖')
  await settled(() => page.find('提交(覆盖)成功'))
  expect(sent('AppUpdate').at(-1)).toMatchObject({ overwriteOrAppend: 0, dtlCreateDtoList: [{ firstQty: 9 }] })
})

test('a line deleted after an interrupted submission is replaced too, because it may have arrived', async () => {
  await insertSql('stocktakingDetail', [lineOf(1, 2), lineOf(2, 5)])
  await open({ [`${service}/AppUpdate`]: refused('服务器内部错误！', 500) })
  await page.tap('提交', '追加', '确定')
  await settled(() => page.find('上次提交中断，已提交 0/1 页'))
  await deleteInformation('stocktakingDetail', { skuId: 2 })
  await page.tap('继续')
  await settled(() => page.find('有一页（最多 500 行）'))
  Object.assign(page.replies, {
    [`${service}/AppUpdate`]: null,
    [`${service}/Paging`]: backEndLines([lineOf(1, 2), lineOf(2, 5)]),
  })
  await page.tap('确定')
  await settled(() => page.find('仍然覆盖'))
  expect(page.text()).toContain('单据里已有其中 2 款，共 7 件')
  await page.tap('仍然覆盖')
  await settled(async () => expect(await isSubmitted()).toBe(true))
  expect(sent('AppUpdate').at(-1)).toMatchObject({
    overwriteOrAppend: 0,
    dtlCreateDtoList: [
      { skuId: 2, firstQty: 0 },
      { skuId: 1, firstQty: 2 },
    ],
  })
})

test('a user who adds counts is told that a coat swapped for another one will stay', async () => {
  const coats = (...codes: string[]) => ({ uniqueMgt: true, productUniqueCode: codes.join() })
  await addLinesFromOffice('PD7', [lineOf(1, 2, coats('C1', 'C2'))])
  await modifyInformation('stocktakingDetail', { productUniqueCode: ['C1', 'C3'] }, { skuId: 1 })
  await open({ [`${service}/Paging`]: backEndLines([lineOf(1, 2, coats('C1', 'C2'))]) })
  await page.tap('提交', '追加', '确定')
  await settled(() => page.find('1 款的数量比上次提交时少了 1 件。'))
  await page.tap('取消')
  expect(sent('AppUpdate')).toEqual([])
})

test("submitted zones carry the device's name, and are frozen on it once all have arrived", async () => {
  await insertSql('stocktakingDetail', [
    lineOf(1, 4, { locationCode: 'A' }),
    lineOf(2, 5, { locationCode: 'B' }),
    lineOf(3, 9),
  ])
  await insertSql(
    'stocktakingZoneRecord',
    ['A', 'B'].map((locationCode) => ({
      billCode: 'PD7',
      locationCode,
      selected: locationCode === 'A' ? 1 : 0,
      frozen: 0,
    })),
  )
  await open({ [`${service}/Get`]: { ...header, zoning: true }, [`${service}/AppUpdate`]: refused('分区 A-D1 已冻结') })
  await page.tap('提交', '覆盖', '确定')
  await settled(() => page.find('分区 A 已冻结'))
  page.replies[`${service}/AppUpdate`] = null
  await page.tap('提交', '确定')
  await settled(() => page.find('冻结成功'))
  expect(sent('AppUpdate').at(-1)).toMatchObject({
    isUpdateByZoning: true,
    isUpdateDeleteLocationCode: ['A-D1'],
    dtlCreateDtoList: [],
    zoningCreateDtoList: [
      {
        skuId: 1,
        firstQty: 4,
        locationCode: 'A-D1',
        zoningName: 'A',
        firstLockingStatus: 1,
        firstLockingPersonnel: '张文',
      },
    ],
  })
  expect(await stored('locationCode', 'firstLockingStatus')).toEqual([
    ['A', 1],
    ['B', null],
    ['', null],
  ])
  expect(
    (await selectInformation('stocktakingZoneRecord')).map(({ locationCode, frozen }) => [locationCode, frozen]),
  ).toEqual([
    ['A', 1],
    ['B', 0],
  ])

  // Frozen zones aren't sent again.
  const before = sent('AppUpdate').length
  await page.tap('提交')
  await settled(() => page.find('勾选的分区都已冻结\n分区 B 没有勾选，还没有提交'))
  expect(sent('AppUpdate')).toHaveLength(before)
})

test.each([
  ['replaces', ''],
  ['adds to', ''],
  ['adds to', ', though each first answer is lost'],
])('a zone submitted again by 追加 ends up as counted, whether the back end %s what it had%s', async (way, isLost) => {
  const zone = { billCode: 'PD7', locationCode: 'A', selected: 1, frozen: 0 }
  type Line = { skuId: number; firstQty: number }
  let there: Line[] = []
  const known = new Set<unknown>()
  const submit = async () => {
    // The zone has been thawed.
    await modifyInformation('stocktakingZoneRecord', { frozen: 0 }, { billCode: 'PD7' })
    await open({
      [`${service}/Get`]: { ...header, zoning: true },
      [`${service}/AppZoningDelete`]: () => ((there = []), null),
      [`${service}/AppUpdate`]: ({ fields }: Sent) => {
        if (known.has(fields.requestSign)) return null
        known.add(fields.requestSign)
        there = [...(way === 'replaces' ? [] : there), ...(fields.zoningCreateDtoList as Line[])]
        return isLost && sent('AppUpdate').length === 1 ? noConnection() : null
      },
    })
    await page.tap('提交', '追加', '确定')
    if (isLost) {
      await settled(() => page.find('继续'))
      await page.tap('继续')
    }
    await settled(() => page.find('冻结成功'))
    page.close()
    return there.map(({ skuId, firstQty }) => [skuId, firstQty])
  }
  await insertSql('stocktakingZoneRecord', zone)
  await insertSql('stocktakingDetail', [lineOf(1, 5, zone), lineOf(2, 3, zone)])
  await submit()
  await deleteInformation('stocktakingDetail', { skuId: 1 })
  expect(await submit()).toEqual([[2, 3]])
  await insertSql('stocktakingDetail', lineOf(1, 6, zone))
  expect(await submit()).toEqual([
    [2, 3],
    [1, 6],
  ])
})

test.each([
  ['refused', refused('分区A-D1已冻结', 400, 103), '分区A已冻结'],
  ['lost', noConnection(), '继续'],
])('nothing is added to a zone while the deletion of its former lines is %s', async (_what, answer, text) => {
  const zone = { billCode: 'PD7', locationCode: 'A', selected: 1, frozen: 0 }
  await insertSql('stocktakingZoneRecord', zone)
  await insertSql('stocktakingDetail', lineOf(1, 5, zone))
  await insertSql('stocktakingSentLine', { ...lineOf(1, 4, zone), taken: 4 })
  await open({ [`${service}/Get`]: { ...header, zoning: true }, [`${service}/AppZoningDelete`]: answer })
  await page.tap('提交', '追加', '确定')
  await settled(() => page.find(text))
  expect(sent('AppUpdate')).toEqual([])
  page.replies[`${service}/AppZoningDelete`] = null
  await page.tap(...(text === '继续' ? [text] : ['提交', '确定']))
  await settled(() => page.find('冻结成功'))
  expect(sent('AppUpdate')).toMatchObject([{ zoningCreateDtoList: [{ firstQty: 5 }] }])
})

test("an order can't be sent while a zone is missing that was deleted to be submitted again", async () => {
  const zone = { billCode: 'PD7', locationCode: 'A', selected: 1, frozen: 0 }
  await insertSql('stocktakingZoneRecord', zone)
  await insertSql('stocktakingDetail', lineOf(1, 5, zone))
  await insertSql('stocktakingSentLine', { ...lineOf(1, 5, zone), taken: 5 })
  await open({
    [`${service}/Get`]: { ...header, zoning: true },
    [`${service}/AppZoningDelete`]: null,
    [`${service}/AppUpdate`]: refused('商品已停用'),
  })
  await page.tap('提交', '追加', '确定')
  await settled(() => page.find('商品已停用'))
  await page.tap('送审')
  await settled(() => page.find('数据尚未提交，不能送审!'))
  await page.tap('确定')
  page.replies[`${service}/AppUpdate`] = null
  await page.tap('提交', '确定')
  await settled(() => page.find('冻结成功'))
  expect(sent('AppZoningDelete')).toHaveLength(1)
})

test('a frozen zone submitted again by 追加 is unfrozen first, and stays open until it has arrived', async () => {
  const zone = { billCode: 'PD7', locationCode: 'A', selected: 1, frozen: 1 }
  await insertSql('stocktakingZoneRecord', zone)
  await insertSql('stocktakingDetail', lineOf(1, 5, zone))
  await insertSql('stocktakingSentLine', { ...lineOf(1, 5, zone), taken: 5 })
  await open({
    [`${service}/Get`]: { ...header, zoning: true },
    [`${service}/OperateDtl`]: null,
    [`${service}/AppZoningDelete`]: () => refused(sent('OperateDtl').length ? '请稍后再试' : '分区A-D1已冻结'),
  })
  await page.tap('提交', '追加', '确定')
  await settled(() => page.find('请稍后再试'))
  expect(await selectInformation('stocktakingZoneRecord')).toMatchObject([{ frozen: 0 }])
  page.replies[`${service}/AppZoningDelete`] = null
  await page.tap('提交', '确定')
  await settled(() => page.find('冻结成功'))
  expect(sent('AppUpdate')).toMatchObject([{ zoningCreateDtoList: [{ firstQty: 5 }] }])
})

test('a line without a valid quantity is named, and nothing is submitted', async () => {
  await insertSql('stocktakingDetail', [lineOf(1, 0), lineOf(2, '')])
  await open()
  await page.tap('提交')
  await settled(() => page.find('条码: 692 数量异常，请先检查。'))
  await page.tap('确定')
  expect(sent('AppUpdate')).toEqual([])
})

test('a line without its batch stops a submission and is named, in a zone too', async () => {
  await insertSql('stocktakingDetail', [
    lineOf(1, 2, { lotMgt: true }),
    lineOf(2, 1, { lotMgt: true, uniqueMgt: true, productUniqueCode: 'U1', locationCode: 'A' }),
    // One of the pieces was counted by its label.
    lineOf(3, 3, { lotMgt: true, uniqueMgt: true, productUniqueCode: 'U2,U3', locationCode: 'A' }),
  ])
  await insertSql('stocktakingZoneRecord', { billCode: 'PD7', locationCode: 'A', selected: 1, frozen: 0 })
  const batched = { 'BasParaConfig/GetParasByCodes': [{ paraCode: 'Sys_batchmanagement', paraValue: '1' }] }
  await open(batched)
  await page.tap('提交')
  await settled(() => page.find('条码: 691 批次不能为空'))
  page.close()
  await open({ ...batched, [`${service}/Get`]: { ...header, zoning: true } })
  await page.tap('提交')
  await settled(() => page.find('分区: A, 条码: 693 批次不能为空'))
  await page.tap('确定')
  expect([page.text().includes('覆盖'), sent('AppUpdate')]).toEqual([false, []])
})

test('codes that a killed app left uncounted block submitting and sending until they are counted', async () => {
  const codes = { waiting: [{ code: '691', at: 5, timestamp: 5, source: 'HID_KEYBOARD' }], refused: [] }
  await insertSql('stocktakingDetail', lineOf(1, 2))
  await open()
  storage.set('codes:scanPage/PD7/', codes)
  await page.tap('提交')
  await settled(() => page.find('还有 1 个条码没有计入，请先打开扫描页'))
  expect(page.text()).not.toContain('追加')
  await page.tap('送审')
  await settled(() => page.find('确定'))
  page.close()

  await insertSql('stocktakingZoneRecord', { billCode: 'PD7', locationCode: 'A', selected: 1, frozen: 0 })
  await open({ [`${service}/Get`]: { ...header, zoning: true } })
  storage.set('codes:scanPage/PD7/A', codes)
  await page.tap('送审')
  await settled(() => page.find('分区A还有 1 个条码没有计入，请先打开它的扫描页'))
  await page.tap('确定')
  expect(sent('Send')).toEqual([])
})

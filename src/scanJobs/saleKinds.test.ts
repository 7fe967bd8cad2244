import { expect, onTestFinished, test, vi } from 'vitest'
import { noConnection, refused, type Replies } from '#test/openPage'
import { putLines, line, lines, page, open, scan, submit, submitAllTheSame, made } from '#test/scanJob'
import './ScanJobList.vue'
import './ScanJobPage.vue'
import './ScanWorkPage.vue'

const shipment = { dnId: 5, billNo: 'CH5', saleOuId: 3, qty: 3, customerName: '华东' }
async function openShipment(
  name: string,
  setting: string,
  replies: Replies = {},
  button = '开始扫描',
  count = /Review/.test(name) ? '0 / 2' : '0 / 3',
) {
  await open(
    {
      'SaleDn2/GetDnAppList': { items: [shipment], totalCount: 1 },
      'SaleDn2/GetOccupancy': { pickId: 0, reviewId: 102 },
      'SaleDn2/Occupy': null,
      'SaleDn2/QueryScanDtl': () => ({
        items: lines.map((each) => ({ ...each, qty: each.outQty, pickQty: 1 })),
        totalCount: lines.length,
      }),
      'BasParaConfig/GetParasByCodes': [
        { paraCode: 'Sale0025', paraValue: setting },
        { paraCode: 'Sale0026', paraValue: setting },
      ],
      ...replies,
    },
    `pages/inv/outboundScanning/${name}/${name}List`,
  )
  await vi.waitFor(() => page.find('CH5'))
  await page.tap('CH5')
  await vi.waitFor(() => page.find(count))
  await page.tap(button)
}

test('a shipment belongs to who picks it, and waits for its review where the chain wants one', async () => {
  await openShipment('salesOutboundScan', '1', { 'SaleDn2/CreateAppPick': null })
  await page.tap('开始扫描')
  expect(page.sent('SaleDn2/Occupy')).toEqual([{ dnId: 5, pickId: 102, picker: '李敏' }])
  await scan('691')
  await page.tap('完成', '扫描完成')
  const question = page.find('提交').closest('.dialog')!
  // Each row of the list has a customer of its own.
  expect(question.querySelector('h2')!.textContent).toBe('华东')
  expect(question.textContent).toContain('没有扫描，漏扫的请先补扫：\n上衣 白/1码 ×1\n上衣 白/2码 ×1')
  await page.tap('提交')
  await vi.waitFor(() => page.find('操作成功，还没有出库：请交给复核'))
  await vi.waitFor(() =>
    expect(page.sent('SaleDn2/CreateAppPick')).toMatchObject([
      {
        islReview: false,
        dnId: 5,
        groupId: 1,
        sbillNo: 'CH5',
        saleOuId: 3,
        stockId: 21,
        invDoDtlReview: [{ skuId: 1, qty: 1, invDoReviewUniqueDto: [] }],
      },
    ]),
  )
  page.close()

  await openShipment('salesOutboundScan', '1', { 'SaleDn2/GetOccupancy': { pickId: 9 } }, '继续扫描')
  page.find('当前单据已被占用，请重新选择出货单')
  await page.tap('确定')
  expect(page.sent('SaleDn2/Occupy')).toEqual([])
})

test('pieces that the office removed from a bill are named, and must be taken out of the parcel', async () => {
  putLines(Array.from({ length: 120 }, (_, index) => line(index + 1, 2)))
  await openShipment('salesOutboundScan', '0', { 'SaleDn2/CreateAppInvDo': { billCode: 'XC1' } }, '开始扫描', '0 / 240')
  await page.tap('开始扫描')
  await scan('69119', '69120', '69120', '691')
  putLines([...lines.slice(0, 118), line(119, 2)])
  await page.tap('完成', '扫描完成')
  await vi.waitFor(() => expect(page.find('已经取出').closest('.dialog')!.textContent).toContain('上衣 白/120码 ×2'))
  await page.tap('返回')
  expect(page.text()).toContain('上衣 白/120码 ×2')
  await page.tap('扫描完成')
  await vi.waitFor(() => page.find('已经取出'))
  await page.tap('已经取出')
  // With so many goods missing, the shelf was empty.
  expect(page.find('提交').closest('.dialog')!.textContent).not.toContain('没有扫描')
  await page.tap('提交')
  await made('XC1')
  expect(page.sent('SaleDn2/CreateAppInvDo')[0].invDoDtlReview).toMatchObject([{ skuId: 1 }, { skuId: 119 }])
})

test('goods for a shipment that others have completed must be taken out of the box again', async () => {
  await openShipment('salesOutboundScan', '0')
  await page.tap('开始扫描')
  await scan('691')
  putLines([line(1, 0), line(2, 0)])
  await page.tap('完成', '扫描完成')
  await vi.waitFor(() => expect(page.find('已经取出').closest('.dialog')!.textContent).toContain('上衣 白/1码 ×1'))
})

test('pieces that a shipment lacks after a lost answer are shown as booked', async () => {
  await openShipment('salesOutboundScan', '0', {
    'SaleDn2/CreateAppInvDo': () => {
      putLines([line(1, 1), line(2, 1)])
      return noConnection()
    },
  })
  await page.tap('开始扫描')
  await scan('691')
  await submit()
  await vi.waitFor(() => page.find('单据已减去这些。同事没有扫过同样的商品，就是已经入账：'))
  page.find('上衣 白/1码：提交 1，来源数量 2 → 1')
})

const uniqueCodes = Object.entries({ Sys0025: '1', Sys0027: '7', Sys0028: '3', Sale0025: '0' }).map(
  ([paraCode, paraValue]) => ({ paraCode, paraValue }),
)

test("pieces count without an answer, and after one silence the service isn't asked for a minute", async () => {
  putLines([line(2, 3, { barCode: '6922', uniqueMgt: true })])
  await openShipment('salesOutboundScan', '0', {
    'BasParaConfig/GetParasByCodes': uniqueCodes,
    'SkuManagement/ScanCode': noConnection(),
  })
  await page.tap('开始扫描')
  expect(await scan('6922001', '6922002')).toEqual(['上衣 白/2码 1', '上衣 白/2码 2'])
  expect(page.sent('SkuManagement/ScanCode')).toHaveLength(1)
  const later = Date.now() + 60_000
  const clock = vi.spyOn(Date, 'now').mockReturnValue(later)
  onTestFinished(() => clock.mockRestore())
  // A refusal is an answer.
  page.replies['SkuManagement/ScanCode'] = refused('唯一码不在当前仓库')
  expect(await scan('6922003', '6922004')).toEqual(['唯一码不在当前仓库', '唯一码不在当前仓库'])
})

test('a shipment refuses pieces not in the warehouse, and one that blocks it can be removed', async () => {
  putLines([line(2, 3, { barCode: '6922', uniqueMgt: true })])
  await openShipment('salesOutboundScan', '0', {
    // The shipment leaves another warehouse than the one from which the clerk scans by default.
    'SaleDn2/GetDnAppList': { items: [{ ...shipment, stockId: 33, stockName: '外仓' }], totalCount: 1 },
    'BasParaConfig/GetParasByCodes': uniqueCodes,
    'SkuManagement/ScanCode': ({ fields }: { fields: Record<string, unknown> }) =>
      fields.skuCode === '6922003' ? refused('唯一码 6922003 不在当前仓库') : { skuId: 2 },
    'SaleDn2/CreateAppInvDo': refused('唯一码 6922002 不在仓库中'),
  })
  await page.tap('开始扫描')
  expect(await scan('6922001', '6922003', '6922002')).toEqual([
    '上衣 白/2码 1',
    '唯一码 6922003 不在当前仓库',
    '上衣 白/2码 2',
  ])
  expect(page.sent('SkuManagement/ScanCode')[0]).toMatchObject({ inventoryStatus: [2], stockId: 33 })
  await submitAllTheSame()
  await vi.waitFor(() => expect(document.querySelector('.job-code.blamed')!.textContent).toContain('6922002'))
  expect(page.sent('SaleDn2/CreateAppInvDo')).toMatchObject([{ stockId: 33 }])
  page.find('没有提交：唯一码 6922002 不在仓库中（上衣 白/2码）')
  await page.tap('去掉 6922002')
  await vi.waitFor(() => page.find('请从箱里取出：上衣 白/2码'))
  await vi.waitFor(() => expect(document.querySelector('.scan-job-head .count-of')!.textContent).toBe('1 / 3'))
})

test('a review counts the picked pieces, and has to count all of them if the chain wants that', async () => {
  await openShipment('salesOutboundReviewScan', '1', { 'SaleDn2/CreateAppInvDoReview': { billCode: 'XC1' } })
  expect(await scan('691', '691')).toEqual(['上衣 白/1码 1', '不能超过拣货数'])
  await page.tap('完成', '仍然离开', '扫描完成')
  page.find('复核数量必须等于拣货数量')
  // One of the ordered pieces couldn't be picked, since it wasn't there.
  expect(document.querySelector('.scan-job-sizes')?.textContent).toMatch(/1码\s+1\/1\s+\(订购 2\)/)
  await page.tap('继续扫描')
  await scan('692')
  await submit()
  await made('XC1')
  expect(page.sent('SaleDn2/CreateAppInvDoReview')[0]).toMatchObject({
    islReview: true,
    invDoDtlReview: [{ qty: 1 }, { qty: 1 }],
  })
})

import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { ScanVerdict } from '@/bills/questions'
import { insertSql, selectInformation } from '@/localdb'
import { events } from '@/platform'
import { countedLine, forgetOrders, openOrder, zoneOf } from '#test/countedOrder'
import { useLocalDatabase } from '#test/localDatabase'
import { noConnection, type Replies } from '#test/openPage'

useLocalDatabase()
let page: Awaited<ReturnType<typeof openOrder>>
beforeEach(forgetOrders)
afterEach(() => page.close())

const service = 'InvStockcountManagement'
const limited = { productFilterJson: '[{"flterGroupCode":"General"}]' }
const withFilter: Replies = {
  'BasParaConfig/GetParasByCodes': [{ paraCode: 'KC0059', paraValue: '1' }],
  [`${service}/ProductFilterAllDtlSku`]: [1],
  [`${service}/AppUpdate`]: null,
}
const shown = (text: string) => vi.waitFor(() => page.find(text))
const lines = async () =>
  (await selectInformation('stocktakingDetail')).map((line) => `${line.locationCode}${line.skuId}`)
const ask = (skuId: number) =>
  events.ask('scanValidate', { skuId, skuCode: `S${skuId}`, newQty: 1 }) as Promise<ScanVerdict | undefined>

test('a scanned code is checked against the goods conditions, even without a network', async () => {
  page = await openOrder(
    {
      ...withFilter,
      'PublicManagement/CheckSkuIdByFilters': ({ fields }: { fields: { skuId: number } }) => fields.skuId === 2,
    },
    limited,
  )
  await vi.waitFor(() => expect(page.sent(`${service}/ProductFilterAllDtlSku`).length).toBeGreaterThan(0))
  await page.settle()
  const outside = { isSuccess: false, failedMsg: 'SKU: S3 不在商品条件范围内' }
  expect([await ask(1), await ask(2), await ask(3)]).toEqual([undefined, undefined, outside])
  expect(page.sent('PublicManagement/CheckSkuIdByFilters')).toHaveLength(2)
  page.replies['PublicManagement/CheckSkuIdByFilters'] = noConnection()
  expect([await ask(1), await ask(3)]).toEqual([undefined, outside])
})

test('a count with conditions starts offline at once if its goods are known, or else takes every code', async () => {
  const silence = {
    [`${service}/ProductFilterAllDtlSku`]: noConnection(),
    'PublicManagement/CheckSkuIdByFilters': noConnection(),
  }
  page = await openOrder({ ...withFilter, ...silence }, limited)
  await page.settle()
  expect(await ask(3)).toBeUndefined()
  page.close()

  page = await openOrder(withFilter, { ...limited, zoning: false })
  await vi.waitFor(() => expect(page.sent(`${service}/ProductFilterAllDtlSku`).length).toBeGreaterThan(0))
  await page.settle()
  page.replies[`${service}/ProductFilterAllDtlSku`] = () => new Promise(() => {})
  await page.tap('扫描')
  await shown('反扫描(删除)')
})

test.each([
  [
    'switched off by the chain, every code counts, and nobody is asked',
    [{ paraCode: 'KC0059', paraValue: '0' }],
    undefined,
    0,
  ],
  ['left as it is, the check is on', [], { isSuccess: false, failedMsg: 'SKU: S3 不在商品条件范围内' }, 1],
])('if the check of goods conditions is %s', async (_case, parameters, verdict, questions) => {
  page = await openOrder(
    { ...withFilter, 'BasParaConfig/GetParasByCodes': parameters, 'PublicManagement/CheckSkuIdByFilters': false },
    limited,
  )
  expect(await ask(3)).toEqual(verdict)
  expect(page.sent(`${service}/ProductFilterAllDtlSku`)).toHaveLength(questions)
})

test.each([
  [
    'of a zone go from it alone',
    2,
    [
      ['A', [1, 3]],
      ['B', [3]],
    ],
    [{ locationCode: 'A', dtlList: [{ skuId: 3 }] }],
    ['A1', 'B3', '1', '3'],
  ],
  [
    'outside zones go from the whole order',
    1,
    [['', [1, 3]]],
    [{ locationCode: '', dtlList: [{ skuId: 3 }] }],
    ['A1', '1'],
  ],
] as const)(
  'when goods conditions exclude lines, those %s, and the rest is submitted without another check',
  async (_case, type, asked, found, left) => {
    await insertSql('stocktakingZoneRecord', [zoneOf('B'), zoneOf('A')])
    await insertSql('stocktakingDetail', [
      countedLine(1, 5, 'A'),
      countedLine(3, 2, 'A'),
      countedLine(3, 4, 'B'),
      countedLine(1, 7),
      countedLine(3, 9),
    ])
    page = await openOrder(
      { ...withFilter, [`${service}/CheckProductFilterSkuIds`]: found },
      { ...limited, zoning: type === 2 },
      type,
    )
    await shown(type === 2 ? 'A' : '693')
    await page.tap('提交', '覆盖', '确定')
    await shown('不在商品条件范围内')
    const [check] = page.requests.filter((request) => request.name.endsWith('CheckProductFilterSkuIds'))
    expect(
      (check.body as { locationCode: string; dtlList: { skuId: number }[] }[]).map((group) => [
        group.locationCode,
        group.dtlList.map((line) => line.skuId),
      ]),
    ).toEqual(asked)
    await page.tap('删除并提交')
    await vi.waitFor(async () => expect(await lines()).toEqual(left))
    await vi.waitFor(() => expect(page.sent(`${service}/AppUpdate`)).toHaveLength(1))
    expect(page.requests.filter((request) => request.name.endsWith('CheckProductFilterSkuIds'))).toHaveLength(1)
  },
)

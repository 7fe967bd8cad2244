import { readdirSync, readFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { expect, test, vi } from 'vitest'
import { ReportedError } from '@/api'
import { DEEP_CLONE } from '@/common'
import { chosenIn, type PickFilter } from '@/lists'
import type { SelectRequest, SelectRow, TreeSelectRequest } from '@/select'
import { customerUser, officeUser, openPage, storeUser } from '#test/openPage'

type Query = Record<string, unknown>
type Filter = PickFilter<Query>
/** The filters of a page, as it gives them to its sheet. */
interface Sheet {
  filters: Filter[]
  sheet: { draft: Query; openFilters?: () => Promise<void> }
  picks: { pick: (filter: Filter) => Promise<void>; isLocked: (filter: Filter) => boolean }
}
const sheets: Sheet[] = []
vi.mock('./lists/useFilterPicks', async (load) => {
  const { useFilterPicks } = await load<{ useFilterPicks: (...given: unknown[]) => Sheet['picks'] }>()
  return {
    useFilterPicks(filters: Filter[], sheet: Sheet['sheet'], ...given: unknown[]) {
      const picks = useFilterPicks(filters, sheet, ...given)
      sheets.push({ filters: filters.filter(({ kind }) => kind === 'pick'), sheet, picks })
      return picks
    },
  }
})

/** The request to the select page, and the handler of its answer. */
interface Opened {
  request: SelectRequest | TreeSelectRequest
  answer: (rows: SelectRow[]) => unknown
}
let asked: Opened | undefined
vi.mock('./select/usePicks', () => ({
  usePicks(takers: Record<string, (rows: SelectRow[]) => unknown>) {
    const pick = (request: SelectRequest) => void (asked = { request, answer: (rows) => takers[request.key](rows) })
    return { pick, pickInTree: pick }
  },
}))

/** A record that has whatever field is read. */
const record = (id: number) =>
  new Proxy<SelectRow>({}, { get: (_row, field) => (/name$/i.test(String(field)) ? `名${id}` : id) })
const tickedIn = ({ ticked, selected }: SelectRequest & TreeSelectRequest) => ticked ?? (selected ? [selected] : [])

/** Opens a filter and confirms it without a change. The values in force must be ticked, and stay as they are. */
async function confirmUnchanged({ sheet, picks }: Sheet, filter: Filter): Promise<Opened | undefined> {
  asked = undefined
  await picks.pick(filter)
  if (!asked) return undefined
  const { request, answer } = asked as Opened
  const before = DEEP_CLONE(sheet.draft)
  const ticked = tickedIn(request as never)
  expect(ticked).toHaveLength(chosenIn(before, filter).length)
  await answer(
    'label' in request ? chosenIn(before, filter).map(({ id: key, name }) => ({ key, name })) : (ticked as SelectRow[]),
  )
  expect(sheet.draft).toEqual(before)
  return { request, answer }
}

const pagesWithLists = Object.entries(
  import.meta.glob<{ route: string }[]>('./pages/**/routes.ts', { eager: true, import: 'default' }),
)
  .filter(([file]) => {
    const folder = `${import.meta.dirname}/${dirname(file)}`
    const sources = readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter((name) =>
      /\.(vue|ts)$/.test(name),
    )
    return sources.some((name) =>
      /ListKind|useList\(|FilterPicks|BillList|purchaseList/.test(readFileSync(`${folder}/${name}`, 'utf8')),
    )
  })
  .flatMap(([, routes]) => routes.map(({ route }) => route))

test('each filter ticks its present choice, keeps it if confirmed, and can be emptied if optional', async () => {
  // Some of the pages say that nobody has opened them with their record.
  for (const say of ['warn', 'error', 'log'] as const) vi.spyOn(console, say).mockReturnValue()
  const faults: unknown[] = []
  let tried = 0
  for (const route of pagesWithLists) {
    sheets.splice(0)
    const page = await openPage(route)
    for (const one of sheets) {
      await one.sheet.openFilters?.()
      const free = one.filters.filter((filter) => !one.picks.isLocked(filter))
      /** Some load their choices first, and nobody answers here. */
      const each = async (filters: Filter[], use: (filter: Filter, opened: Opened) => Promise<void>) => {
        for (const filter of filters)
          try {
            const opened = await confirmUnchanged(one, filter)
            if (opened) await use(filter, opened)
          } catch (error) {
            if (!(error instanceof ReportedError)) faults.push([route, filter.label[1], error])
          }
      }
      await each(free, async (filter, { request, answer }) => {
        const chosen = request.multiple ? [record(71), record(72)] : [record(71)]
        await answer(chosen)
        expect(chosenIn(one.sheet.draft, filter)).toHaveLength(chosen.length)
        await confirmUnchanged(one, filter)
        tried++
      })
      await each(free.reverse(), async (filter, { request, answer }) => {
        expect(!!request.mayEmpty).toBe(!filter.required)
        if (!request.mayEmpty) return
        await answer([])
        expect(chosenIn(one.sheet.draft, filter).filter(({ id }) => Number(id) > 70)).toEqual([])
      })
    }
    page.close()
  }
  expect(faults).toEqual([])
  expect(tried).toBeGreaterThan(200)
}, 300_000)

const own = { id: 11, name: '人民路店', code: 'S11', stockId: 21, stockName: '人民路仓' }
const users = { office: officeUser, shop: storeUser, customer: customerUser }
const scan = (name: string) => `pages/inv/outboundScanning/${name}/${name}List`
const sources = 'pages/inv/applicationForAllocation/applicationForAllocationCreat'

test.each([
  ['组织', 'office', 'pages/Report/storeDailySales/storeDailySales', { ouIds: [3], ouName: '示范零售' }],
  ['仓库', 'shop', scan('allocationOutboundScan'), { outStockId: [21], outStockName: '人民路仓' }],
  ['仓库', 'shop', scan('salesOutboundScan'), { outStockId: 21, outStockName: '人民路仓' }],
  ['仓库', 'office', scan('otherOutboundScan'), { outStockId: [90], outStockName: '总仓' }],
  ['调出仓库', 'shop', sources, { OutStockId: [21], OutStockName: '人民路仓' }],
  ['店铺', 'customer', 'pages/StoreTerminal/PropsAndMaterials/materialReq/materialReqList', { shopIds: [7, 8] }],
  // The office only begins with its own organisation.
  ['调出组织', 'office', sources, { OutOuId: [], OutOuName: '' }],
] as const)(
  'the filter %s, emptied by a user of the %s, never includes what belongs to others: %s',
  async (label, who, route, left) => {
    sheets.splice(0)
    const page = await openPage(route, {
      user: users[who],
      storage: {
        CurrentShop: own,
        ContactDetail: { id: 502 },
        SCAN_DEFAULT_WAREHOUSE_ID: '90',
        SCAN_DEFAULT_WAREHOUSE_NAME: '总仓',
      },
      replies: {
        'BasParaConfig/GetParasByCodes': [{ paraCode: 'KC0072', paraValue: '0' }],
        'ShopManagement/GetAllForSelect': { items: [{ id: 7 }, { id: 8 }] },
      },
    })
    const { filters, picks, sheet } = sheets[0]
    await sheet.openFilters?.()
    const choose = async (name: string, rows: SelectRow[]) => {
      await picks.pick(filters.find((filter) => filter.label[1] === name)!)
      await asked!.answer(rows)
    }
    await choose(label, [record(71)])
    await choose(label, [])
    expect(sheet.draft).toMatchObject(left)
    // Another organisation has other warehouses, so the warehouse is cleared. A shop's user keeps the shop's warehouse.
    if (label === '调出仓库') {
      await choose('调出组织', [record(71)])
      expect(sheet.draft).toMatchObject({ OutOuId: [71], ...left })
    }
    page.close()
  },
)

test('a scan list waits for the warehouses that the user works for, and offers only these', async () => {
  sheets.splice(0)
  let answer = (_own: object) => {}
  const page = await openPage(scan('allocationOutboundScan'), {
    user: storeUser,
    storage: { CurrentShop: own },
    replies: { 'EmployeeManagement/GetLoginUserEmployeeDto': () => new Promise((done) => (answer = done)) },
  })
  const { filters, picks } = sheets[0]
  asked = undefined
  const opened = picks.pick(filters[0])
  await page.settle()
  expect(asked).toBeUndefined()
  answer({ employeeStocks: [{ stockId: 21, stockName: '人民路仓' }] })
  await opened
  expect(asked!).toMatchObject({ request: { defaultStocks: [{ id: 21 }] } })
  page.close()
})

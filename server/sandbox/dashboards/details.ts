import { areaName } from '../book/requestedShops'
import { companyName } from '../world/organisations'
import { groupsOf, type Branch } from '../world/branches'
import type { Sale } from '../book/sale'
import { range } from '../book/goods'
import type { Buyer } from '../book/wholesale'
import type { Request } from '../service'
import type { World } from '../world'
import { customers } from '../world/customers'
import { buyersOf, measures, threeFigures, wholesaleFigures } from './figures'
import { sortedBy } from './lowYield'
import { coreCategory } from './tally'

type Named = {
  name: string
  ouId?: number
  ouName?: string
  areaName?: string
  contactName?: string
  brandName?: string
}
type Figures = ReturnType<typeof threeFigures>
/** Amounts by a common property of shops or customers, and their sum. */
type Split = (world: World, shops: Branch[]) => { rows: [key: number, figures: Figures][]; total: Figures }

const retailBy =
  (keyOf: (shop: Branch) => number): Split =>
  (world, shops) => ({
    rows: groupsOf(shops, keyOf).map(([key, groupShops]) => [key, threeFigures(world, groupShops, measures.retail)]),
    total: threeFigures(world, shops, measures.retail),
  })
const wholesaleBy =
  (keyOf: (buyer: Buyer) => number): Split =>
  (world, shops) => {
    const buyers = buyersOf(world, shops)
    const rows = groupsOf(buyers, keyOf).map(([key, groupBuyers]): [number, Figures] => [
      key,
      wholesaleFigures(world, groupBuyers),
    ])
    return { rows: rows.filter(([, { yearAmount }]) => yearAmount), total: wholesaleFigures(world, buyers) }
  }

const ofArea = (_world: World, id: number) => ({ areaName: areaName(id) })
/** The groupings of the amounts: by province, by customer or by organisation. */
const splits: Record<number, { split: Split; nameOf: (world: World, key: number) => Omit<Named, 'name'> }> = {
  1: { split: retailBy(({ areaId }) => areaId), nameOf: ofArea },
  2: { split: wholesaleBy(({ areaId }) => areaId), nameOf: ofArea },
  3: {
    split: wholesaleBy(({ id }) => id),
    nameOf: (world, id) => ({
      contactName: customers(world).find((customer) => customer.id === id)?.contactName ?? '',
    }),
  },
  4: { split: retailBy(({ ouId }) => ouId), nameOf: (_world, ouId) => ({ ouId, ouName: companyName(ouId) }) },
}

const core = [
  ['罐数', measures.cans],
  ['新客', measures.newcomers],
] as const
const boughtBrand =
  (brandName: string) =>
  ({ lines }: Sale) =>
    lines.some(({ sku }) => sku.categoryId === coreCategory && sku.brandName === brandName)

/** The rows of the chain's details in the requested order, with the sum at the end. */
export function businessDetails(shops: Branch[], { input, world }: Request) {
  const type = Number(input.type)
  const chosenOuIds = ([input.OuIds ?? []].flat() as unknown[]).map(Number)
  const shownShops = chosenOuIds.length ? shops.filter(({ ouId }) => chosenOuIds.includes(ouId)) : shops
  const isFound = (name = '') => name.includes(String(input.searchKey ?? ''))
  if (type <= 4) {
    const { split, nameOf } = splits[type] ?? splits[4]
    const { rows, total } = split(world, shownShops)
    const foundRows = rows
      .map(([key, figures]) => ({ ...nameOf(world, key), ...figures }))
      .filter((row) => isFound(Object.values(row).find((value) => typeof value === 'string') as string))
    return [...sortedBy(foundRows, input.isSort), { ouName: '合计', areaName: '合计', contactName: '合计', ...total }]
  }
  const figures = (someShops: Branch[], only?: (sale: Sale) => boolean) =>
    core.map(([pl, measure]) => ({ pl, ...threeFigures(world, someShops, measure, { only }) }))
  const groups =
    type === 5
      ? groupsOf(shownShops, ({ ouId }) => ouId).map(([ouId, ouShops]) =>
          figures(ouShops).map((row) => ({ ouId, ouName: companyName(ouId), ...row })),
        )
      : [
          ...new Set(
            range(world)
              .filter(({ categoryId }) => categoryId === coreCategory)
              .map(({ brandName }) => brandName),
          ),
        ].map((brandName) => figures(shownShops, boughtBrand(brandName)).map((row) => ({ brandName, ...row })))
  const measureIndex = input.kind === '新客' ? 1 : 0
  const foundGroups = groups.filter(([row]) => isFound('ouName' in row ? row.ouName : row.brandName))
  const sortedRows = sortedBy(
    foundGroups.map((group, place) => ({ ...group[measureIndex], place })),
    input.isSort,
  )
  return [
    ...sortedRows.map(({ place }) => foundGroups[place]),
    figures(shownShops).map((row) => ({ ouName: '合计', brandName: '合计', ...row })),
  ]
}

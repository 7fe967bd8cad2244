import { areaName } from '../book/asked'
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
    rows: groupsOf(shops, keyOf).map(([key, some]) => [key, threeFigures(world, some, measures.retail)]),
    total: threeFigures(world, shops, measures.retail),
  })
const wholesaleBy =
  (keyOf: (buyer: Buyer) => number): Split =>
  (world, shops) => {
    const whose = buyersOf(world, shops)
    const rows = groupsOf(whose, keyOf).map(([key, some]): [number, Figures] => [key, wholesaleFigures(world, some)])
    return { rows: rows.filter(([, { yearAmount }]) => yearAmount), total: wholesaleFigures(world, whose) }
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
  const chosen = ([input.OuIds ?? []].flat() as unknown[]).map(Number)
  const own = chosen.length ? shops.filter(({ ouId }) => chosen.includes(ouId)) : shops
  const isFound = (name = '') => name.includes(String(input.searchKey ?? ''))
  if (type <= 4) {
    const { split, nameOf } = splits[type] ?? splits[4]
    const { rows, total } = split(world, own)
    const found = rows
      .map(([key, figures]) => ({ ...nameOf(world, key), ...figures }))
      .filter((row) => isFound(Object.values(row).find((value) => typeof value === 'string') as string))
    return [...sortedBy(found, input.isSort), { ouName: '合计', areaName: '合计', contactName: '合计', ...total }]
  }
  const figures = (some: Branch[], only?: (sale: Sale) => boolean) =>
    core.map(([pl, measure]) => ({ pl, ...threeFigures(world, some, measure, { only }) }))
  const groups =
    type === 5
      ? groupsOf(own, ({ ouId }) => ouId).map(([ouId, some]) =>
          figures(some).map((row) => ({ ouId, ouName: companyName(ouId), ...row })),
        )
      : [
          ...new Set(
            range(world)
              .filter(({ categoryId }) => categoryId === coreCategory)
              .map(({ brandName }) => brandName),
          ),
        ].map((brandName) => figures(own, boughtBrand(brandName)).map((row) => ({ brandName, ...row })))
  const kind = input.kind === '新客' ? 1 : 0
  const found = groups.filter(([row]) => isFound('ouName' in row ? row.ouName : row.brandName))
  const order = sortedBy(
    found.map((group, place) => ({ ...group[kind], place })),
    input.isSort,
  )
  return [
    ...order.map(({ place }) => found[place]),
    figures(own).map((row) => ({ ouName: '合计', brandName: '合计', ...row })),
  ]
}

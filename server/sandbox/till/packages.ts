import { among, fitting, like, pageOf } from '../engine/list'
import { refuse, type Fields } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { pictureOf } from '../world/goodsPictures'

/** A product, with its surcharge. */
type Offer = [productId: number, markup: number]

const packages = [
  {
    id: 5001,
    packageCode: 'TZ5001',
    packageName: '通勤两件套',
    price: 299,
    groups: [
      {
        id: 1,
        pgroupName: '上装任选一件',
        limitQty: 1,
        offers: [
          [1001, 0],
          [1006, 30],
          [1004, 60],
          [1027, 160],
        ] as Offer[],
      },
      {
        id: 2,
        pgroupName: '下装任选一件',
        limitQty: 1,
        offers: [
          [1002, 0],
          [1005, 20],
        ] as Offer[],
      },
    ],
  },
  {
    id: 5002,
    packageCode: 'TZ5002',
    packageName: '护理三选二礼盒',
    price: 128,
    groups: [
      {
        id: 3,
        pgroupName: '护理用品任选两件',
        limitQty: 2,
        offers: [
          [1024, 0],
          [1025, 10],
          [1026, 20],
        ] as Offer[],
      },
      { id: 4, pgroupName: '包装', limitQty: 1, offers: [[1020, 0]] as Offer[] },
    ],
  },
]

const row = ({ id, packageCode, packageName, price }: (typeof packages)[number]) => ({
  id,
  packageCode,
  packageName,
  price,
  packageUrl: pictureOf(id),
})

/** Sets that are sold at one price. */
export const packagePage = (input: Fields) =>
  pageOf(
    fitting(packages, input, { productNameOrCode: like('packageCode', 'packageName'), productIds: among('id') }),
    input,
    row,
  )

/** A set with the goods that it may contain. */
export function packageForPos(world: World, id: unknown) {
  const foundPackage = packages.find((one) => one.id === Number(id)) ?? refuse('套餐不存在')
  const { skus } = catalogue(world)
  return {
    price: foundPackage.price,
    packageUrl: pictureOf(foundPackage.id),
    pgroupLst: foundPackage.groups.map(({ offers, ...group }) => ({
      ...group,
      selectProductLst: [],
      productLst: offers.map(([productId, markup]) => {
        const { productCode, productName, retailPrice } = skus.find((sku) => sku.productId === productId)!
        return { productId, productCode, productName, retailPrice, markup, pictureUrl: pictureOf(productId) }
      }),
    })),
  }
}

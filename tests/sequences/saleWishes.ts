import { catalogue } from '../../server/sandbox/world/catalogue'
import { goods as goodsOf } from '../../server/sandbox/world/goods'
import { more, proves } from '../walks/cashier'
import { ifPossible, NotNow, type Name } from '../walks/hands'
import type { Clerk } from './clerk'
import type { Step } from './pairs'

const shirt = 1001
const jeans = 1002
const cardigan = 1004
const linen = 1006
const jacket = 1013
const joggers = 1015
export const cap = 1019

export const skuOf = ({ world }: Clerk, productId: number) =>
  catalogue(world).skus.find((sku) => sku.productId === productId && sku.status)!

/** The line of these goods. */
export async function lineOf(who: Clerk, productId: number) {
  const { productName } = skuOf(who, productId)
  const at = (await who.read('.cart-line')).findIndex((line) => line.startsWith(productName))
  if (at < 0) throw new NotNow()
  return `#item-${at}`
}

const coatOf = ({ world }: Clerk) => goodsOf(world).uniqueCodes.find(({ stockId }) => stockId === 21)!.productUniqueCode

async function types(who: Clerk, code: string) {
  await who.type(code, '[placeholder=扫描或输入条码]')
  await who.tap('查询')
}
const scans = (productId: number) => (who: Clerk) => who.scan(skuOf(who, productId).barcode)

/** Adds one piece, and perhaps a second one. */
const buys = (name: string, productId: number): Record<string, Step>[] => [
  {
    [name]: {
      ways: {
        scanned: scans(productId),
        typed: (who) => types(who, skuOf(who, productId).barcode),
        tapped: async (who) => {
          const { productName, colorName, sizeName } = skuOf(who, productId)
          await who.tap(new RegExp(productName), '.goods-tile')
          for (const value of [colorName, sizeName]) await ifPossible(who.tap(new RegExp(`^${value}`), '.btn'))
          await who.tap(/^加入/)
        },
      },
    },
  },
  {
    [`a second ${name}`]: {
      needs: [name],
      ways: {
        scanned: scans(productId),
        'one more': async (who) => who.tap('增加', `${await lineOf(who, productId)} button`),
        'as a quantity': async (who) => {
          await who.tap(/^数量/, `${await lineOf(who, productId)} button`)
          await who.type(2, '.sheet input')
          await who.tap('确定', '.sheet button')
        },
      },
    },
  },
]

export const joins = (code: string) => async (who: Clerk) => {
  await who.tap('卡号/手机号登入')
  await who.type(code, '.sheet input')
  await who.tap('确定', '.sheet button')
}

/** Opens the price of a line, and enters another price. */
const changes =
  (productId: number, enter: (who: Clerk) => Promise<unknown>): Step['ways'][string] =>
  async (who) => {
    await who.tap(/^改价/, `${await lineOf(who, productId)} button`)
    await enter(who)
  }

/** Another promotion in place of the first one. */
const promotes = (name: Name): Step => ({
  needs: ['cardigan'],
  after: ['a second cardigan', 'member'],
  ways: {
    'in its line': async (who) => {
      await who.tap(/^促/, `${await lineOf(who, cardigan)} button`)
      await who.tap(name, '.sheet button')
    },
    'beside its price': changes(cardigan, async (who) => {
      await who.tap('促销', '.sheet button')
      await who.tap(name, '.sheet button')
    }),
  },
})

export async function takesWholeOrder(who: Clerk) {
  await who.tap(/^整单/, '.sale-promotions button')
  await who.tap(/满 500/, '.activities button')
}

const usesBenefits = (choose: (who: Clerk) => Promise<unknown>) => async (who: Clerk) => {
  await who.tap(undefined, '.member-benefits')
  await choose(who)
  await who.tap('确定', '.page-foot button')
  await ifPossible(proves(who, who.world))
}
/** The jacket is expensive enough for every coupon. */
const coupon = (code: string): Step => ({
  needs: ['member', 'jacket'],
  ways: { chosen: usesBenefits((who) => who.tap(new RegExp(code), '.coupon')) },
})

/** Opens the page of a line. */
const opensLine = (productId: number) => changes(productId, (who) => who.tap('商品详情'))

const goods = [
  ...buys('shirt', shirt),
  ...buys('jeans', jeans),
  ...buys('cardigan', cardigan),
  ...buys('linen shirt', linen),
  ...buys('jacket', jacket),
  ...buys('joggers', joggers),
]

/** What a customer may want, in a simple order. */
export const wishes: Record<string, Step>[] = [
  ...goods,
  {
    'a coat with a code of its own': {
      ways: {
        scanned: (who) => who.scan(coatOf(who)),
        typed: (who) => types(who, coatOf(who)),
      },
    },
  },
  { member: { ways: { 'by card': joins('VIP00001'), 'by phone': joins('13900000001') } } },
  {
    'a tenth off the jacket': {
      needs: ['jacket'],
      after: ['a second jacket'],
      ways: {
        'by a button': changes(jacket, async (who) => {
          await who.tap('9 折')
          await who.tap('确定', '.number-pad [role=button], .number-pad button')
        }),
        typed: changes(jacket, async (who) => {
          await who.tap(/折扣/, '.number-boxes button')
          await who.key('0.9')
        }),
      },
    },
    'the jacket for 500': {
      needs: ['jacket'],
      after: ['a second jacket'],
      ways: { typed: changes(jacket, (who) => who.key('500')) },
    },
  },
  {
    '70 off the cardigan': promotes(/立减 70/),
    'no promotion for the cardigan': promotes('取消活动'),
  },
  { '50 off the whole order': { needs: ['jacket'], ways: { chosen: takesWholeOrder } } },
  {
    'a coupon for 20': coupon('YHQ1001'),
    'a coupon for 10': coupon('YHQ1003'),
    // With this coupon, prices can't be typed, and promotions of the whole order aren't offered.
    'a coupon for a tenth': {
      ...coupon('YHQ1004'),
      after: ['a tenth off the jacket', 'the jacket for 500', '50 off the whole order'],
    },
    'points for 10': {
      needs: ['member', 'jacket'],
      ways: {
        typed: usesBenefits(async (who) => {
          await who.tap('积分', '[role=tab]')
          await who.type(1000, '[aria-label=使用积分]')
        }),
      },
    },
  },
  {
    'cheap socks beside the joggers': {
      needs: ['joggers'],
      ways: {
        chosen: async (who) => {
          await who.tap('换购', `${await lineOf(who, joggers)} button`)
          await who.tap(undefined, '.goods-tile')
        },
      },
    },
  },
  {
    'socks as a gift': {
      needs: ['jeans'],
      ways: {
        chosen: async (who) => {
          await opensLine(jeans)(who)
          await who.tap(/^赠品/, '.cell')
          await who.tap(/^增加/, '.gifts button')
          await who.tap('确定', '.page-foot button')
        },
      },
    },
  },
  {
    'a free hour in the car park': {
      needs: ['jacket'],
      ways: {
        chosen: async (who) => {
          await who.tap(/^联赠/, '.sale-promotions button')
          await who.tap(/停车券/)
        },
      },
    },
  },
  {
    'the shirt sold by a colleague': {
      needs: ['shirt'],
      // Pieces that are added later also get this salesperson.
      after: [
        ...goods.flatMap(Object.keys),
        'a coat with a code of its own',
        'cheap socks beside the joggers',
        'socks as a gift',
      ],
      ways: {
        chosen: async (who) => {
          await opensLine(shirt)(who)
          await who.tap(/营业员/, '.cell')
          await who.tap(/林晓/, '.sheet button')
        },
      },
    },
    'sold by a colleague': {
      ways: {
        chosen: async (who) => {
          await more(/^营业员/)(who)
          await who.tap(/林晓/, '.sheet button')
        },
      },
    },
  },
]

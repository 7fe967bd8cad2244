import type { World } from '../../world'

/** A promotion of the season. */
export interface Promotion {
  activityId: number
  /** 1 of single goods, 2 of the whole order. */
  activityTypeId: 1 | 2
  activityCode: string
  activityName: string
  effectiveStart: string
  effectiveEnd: string
  /** The products that take part. If missing, all do. */
  productIds?: number[]
  /** The price of a piece, from its price without promotions. */
  price?: (price: number) => number
  /** From this amount on the whole order is cheaper. */
  threshold?: { from: number; less: number }
  /** For each piece one of these products may be bought at this price. */
  exchange?: { productId: number; price: number }[]
  /** How many pieces are sold at this price. */
  pieces?: number
  /** The number of pieces from which the promotion applies. */
  fromPieces?: number
  forMembers?: true
  /** Discount coupons may be combined with this promotion. */
  allowsDiscounts?: true
  /** The promotion applies in this organisation and all below it. If missing, it applies everywhere. */
  ouId?: number
  /** What can't be combined with this promotion. */
  excludes?: ('coupons' | 'points')[]
}

const day = 86_400_000
const season = {
  effectiveStart: new Date(Date.now() - 20 * day).toISOString(),
  effectiveEnd: new Date(Date.now() + 60 * day).toISOString(),
}
/** Makes a promotion of the season. */
export const promotion = (
  activityId: number,
  activityName: string,
  rest: Omit<Promotion, 'activityId' | 'activityCode' | 'activityName' | 'activityTypeId' | keyof typeof season> & {
    activityTypeId?: 1 | 2
  },
): Promotion => ({
  activityId,
  activityCode: `HD${activityId}`,
  activityName,
  activityTypeId: 1,
  ...season,
  ...rest,
})

/** The chain's promotions. The chain may end one of them, or begin another. */
export const promotions = (world: Pick<World, 'keep'>) =>
  world.keep('promotions', () => [
    promotion(501, '针织开衫 8 折', { productIds: [1004], price: (price) => price * 0.8, allowsDiscounts: true }),
    promotion(502, '开衫立减 70，不可用券', {
      productIds: [1004],
      price: (price) => price - 70,
      excludes: ['coupons', 'points'],
    }),
    promotion(503, '运动裤加价换购', {
      productIds: [1015],
      exchange: [
        { productId: 1022, price: 9.9 },
        { productId: 1019, price: 39 },
      ],
    }),
    promotion(504, 'T 恤限时秒杀 49.9', { productIds: [1008], price: () => 49.9, pieces: 5 }),
    promotion(505, '亚麻衬衫会员 8 折', { productIds: [1006], price: (price) => price * 0.8, forMembers: true }),
    promotion(506, '牛仔长裤 2 件 8 折', { productIds: [1002], price: (price) => price * 0.8, fromPieces: 2 }),
    promotion(601, '整单满 500 减 50', { activityTypeId: 2, threshold: { from: 500, less: 50 } }),
  ])

/**
 * Replaces the exchange promotion for trousers by one of the whole order: customers who buy enough may have socks or a
 * cap for less.
 */
export function exchangeForAll(world: Pick<World, 'keep'>) {
  const all = promotions(world)
  const { exchange } = all.find((one) => one.exchange)!
  const others = all.filter((one) => !one.exchange)
  const replacement = promotion(602, '整单满 300 加价换购', {
    activityTypeId: 2,
    threshold: { from: 300, less: 0 },
    exchange,
  })
  all.splice(0, all.length, ...others, replacement)
}

/** A gift that the shops of a mall give together. The till only notes that the order takes part. */
export const jointGifts = [
  { id: 701, activityCode: 'LZ701', activityName: '商场联赠：停车券', withoutPoints: false, ...season },
  { id: 702, activityCode: 'LZ702', activityName: '商场联赠：咖啡第二杯半价', withoutPoints: true, ...season },
]

export const promotionOf = (world: Pick<World, 'keep'>, activityId: unknown) =>
  promotions(world).find((one) => one.activityId === Number(activityId))

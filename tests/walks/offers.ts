import type { World } from '../../server/sandbox/world'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { goods } from '../../server/sandbox/world/goods'
import { more, settles, takesCash } from './cashier'
import { ifPossible, NotNow } from './hands'
import { tillDay } from './till'
import { often, seldom, type Step } from './walk'

const shirt = 1001
/** One piece of each kind comes from another shop. */
const isNear = ({ productUniqueCode, stockId }: { productUniqueCode: string; stockId: number }) =>
  stockId === 21 || productUniqueCode.endsWith('2')
const promoted = [1002, 1004, 1005, 1008, 1013, 1015, 1022]

/** Customers bring coupons and vouchers, want gifts, and know what is cheaper today. */
const steps = (world: World): Record<string, Step> => ({
  'knows a customer with coupons of all kinds': async (who) => {
    await who.tap('卡号/手机号登入')
    await who.type('VIP00001', '.sheet input')
    await who.tap('确定')
    await ifPossible(who.tap('关闭'))
    await who.tap(undefined, '.member-benefits')
    await who.tap(undefined, '.coupon')
    await who.tap('确定', '[data-route$=memberCoupons] .page-foot button')
  },
  'pays in cash': often(async (who) => {
    if (await who.sees('.cart-sum')) await settles(who)
    await ifPossible(takesCash(who))
    await who.tap(/^完成(收款|退款)$/)
  }),
  'brings something back': often(async (who) => {
    // A return can only begin with an empty cart.
    if (await who.sees('.cart-line')) throw new NotNow()
    await more('订单查询')(who)
    await who.tap(undefined, '.order-card')
    for (let lines = who.dice.number(1, 3); lines; lines--)
      if (await who.sees('.sold-tick[aria-checked=false]')) await who.tap(undefined, '.sold-tick[aria-checked=false]')
    if (who.dice.chance(0.4)) await ifPossible(who.tap('减少'))
    await who.tap('退换货')
  }),
  'returns it': (who) => who.tap('退换货'),
  // Everything held for a customer would expire, and with it most of what is tried here.
  'an hour passes': () => Promise.reject(new NotNow()),
  'chooses a promotion': often((who) => who.tap(undefined, '.sheet .choices button')),
  'looks for other promotions': (who) => who.tap(/^促 /),
  'looks at promotions of the whole order': often((who) => who.tap(/^整单/)),
  'chooses one of the whole order': often((who) => who.tap(undefined, '.activities button')),
  'buys something cheaper beside it': often((who) => who.tap('换购')),
  // Where the chain sells cheaper goods beside each large order.
  'buys enough for something cheaper': often(async (who) => {
    if (!(await who.sees('.cart-line'))) throw new NotNow()
    await who.tap(/^整单/)
    await who.tap(/换购/, '.activities button')
    await who.tap('换购')
    await who.tap(undefined, '.goods-tile')
  }),
  'looks at the gifts': (who) => who.tap(/^(赠品|.*还可选)/),
  'chooses from the goods shown': often((who) => who.tap(undefined, '.goods-tile')),
  'has chosen the gifts': often((who) => who.tap('确定', '[data-route$=giftModify] .page-foot button')),
  'brings a coupon for fans': async (who) => {
    await who.tap('粉丝优惠券')
    await who.type(who.dice.pick(['FS1001', 'FS1002', 'FS1004']), '.sheet input')
    await who.tap('确定', '.sheet button')
  },
  'brings a voucher of the mall': async (who) => {
    await who.tap('商场券')
    await who.type(who.dice.pick(['SC1001', 'SC1002', 'SC1003']), '[data-route$=Voucher] [type=search]')
    await who.tap('查询')
  },
  'uses the vouchers': often((who) => who.tap('确认')),
  'names who sells': seldom(more(/^营业员/)),
  'sells for a coupon': seldom(more('兑换券')),
  'looks at what groups have agreed on': seldom(more('团购')),
  'opens an application': (who) => who.tap(undefined, '[data-route$=groupPurchaseList] .list-card'),
  'sells to the group': often((who) => who.tap('开始销售')),
  // Coats and rings, some of them in other shops; lotions and sprays, which come in batches.
  'scans a piece by its own code': async (who) => {
    if (!(await who.sees('.cart-sum, .gift-codes'))) throw new NotNow()
    await who.scan(who.dice.pick(goods(world).uniqueCodes.filter(isNear)).productUniqueCode)
  },
  'scans goods of a batch': async (who) => {
    if (!(await who.sees('.cart-sum'))) throw new NotNow()
    const { skuId, batchNo } = who.dice.pick(goods(world).batches)
    await who.scan(catalogue(world).sku(skuId).barcode + (who.dice.chance(0.5) ? batchNo : ''))
  },
  'looks at the batches': (who) => who.tap(/^批次/),
  'chooses a batch': often((who) => who.tap(undefined, '[name=batch]')),
  'takes the batches': often((who) => who.tap('确定', '[data-route*=batchCorrelation] .page-foot button')),
  'looks at the codes': (who) => who.tap(/^SN \d/),
  'takes a piece off by its code': seldom((who) => who.tap(/^删除 /, '.code-table button')),
  'has named the pieces': (who) => who.tap('完成'),
})

/** A cashier on a day when everybody wants something cheaper. */
export const offers = tillDay({ productIds: [shirt, ...promoted], steps })

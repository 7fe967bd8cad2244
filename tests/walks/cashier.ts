import { parameters } from '../../server/sandbox/engine/parameters'
import { stock } from '../../server/sandbox/engine/stock'
import { sentCode } from '../../server/sandbox/memberSystem/operations'
import type { World } from '../../server/sandbox/world'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { ifPossible, NotNow, type Hands, type Name } from './hands'

export const cashierPage = 'pages/mobilePOS/POSCashier/POSCashier'

/** Enough pieces that the goods never run out. */
export function deliver(world: World, stockId = 21) {
  const moves = catalogue(world)
    .skus.filter((sku) => !sku.uniqueMgt && !sku.lotMgt)
    .map(({ skuId }) => ({ stockId, skuId, batchNo: '', qty: 1000, codes: [] }))
  stock(world).apply(moves, { by: { billCode: 'delivery', kind: 'purchaseReceipt' } })
}

/** The barcode of a shopping bag, where no sale may go without one. */
export const bagOf = (world: World) => {
  const { SD0090, SD0091 } = parameters(world)
  return SD0091 === '1' ? SD0090[0] : undefined
}

/** Opens a tile of the till's menu. */
export const more = (tile: Name) => (who: Hands) =>
  atTill(who, async () => {
    await who.tap('更多')
    await who.tap(tile)
  })
export const atTill = async (who: Hands, work: () => Promise<void>) => {
  if (who.place() !== cashierPage || (await who.sees('.sheet-mask, .dialog-mask'))) throw new NotNow()
  await work()
}

/** If the cashier isn't a salesperson, the till first asks for one. */
export const namesSeller = (who: Hands) => who.tap(/^林晓/, '.sheet .choices button')

/** If the till asks for this number, the cashier types one. */
async function enters(who: Hands, name: '小票号' | '取餐码') {
  const field = `input[aria-label=${name}]`
  if (!(await who.sees(field))) return false
  await who.type(who.dice.number(1e6, 9e6), field)
  await who.tap('确定', '.sheet button')
  return true
}

export const holds = async (who: Hands) => {
  await more(/^挂单/)(who)
  await who.tap('挂单')
  await enters(who, '取餐码')
}
export const fetches = async (who: Hands) => {
  await who.tap(undefined, '.hover-menu')
  await who.tap(undefined, '.held-order')
}

/** Goes to the payment. Some chains want the number of a paper ticket first. */
export const settles = async (who: Hands) => {
  await who.tap('结算')
  if (await enters(who, '小票号')) await who.tap('结算')
  await enters(who, '取餐码')
}

/** Takes all that is due. After a question, the amount still has to be confirmed. */
export async function takesCash(who: Hands) {
  // Not every shop takes cash.
  if (!(await ifPossible(who.tap(/^现金/)))) await ifPossible(who.tap(/^银行卡/))
  if (await ifPossible(who.tap('确定', '.number-pad [role=button], .number-pad button'))) return
  await who.tap(/^支付宝/)
  await who.show(`28${who.dice.number(1e14, 9e14)}1`)
}

/** Points and coupons are used once the member has proven to be one: by a code on the phone, or by a password. */
export async function proves(who: Hands, world: World) {
  const [to] = await who.read('.verify-to')
  if (to) await who.tap('发送验证码')
  if (to) await who.type(sentCode(world, to.replace(/\D/g, ''))!, '.code-field input')
  else await who.type('123456', '[placeholder=请会员输入密码]')
  await who.tap('确定', '.sheet button')
}

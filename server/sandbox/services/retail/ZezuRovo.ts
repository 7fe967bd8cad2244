import { service } from '../../service'
import type { World } from '../../world'
import { atTill } from '../../till/access'

/** The credit of customers at a separate platform. */
const credits = (world: World) => world.keep('shoppingCredit', () => new Map([['ZR00003', 135.8]]))

const unknownAccount = { errorCode: 1, errorMsg: '购物金账户不存在', inputOrOutDto: null }

export default service(atTill(), {
  GetZezuRovoBlance({ input, world }) {
    const credit_balance = credits(world).get(String(input.customerId))
    return credit_balance === undefined
      ? unknownAccount
      : { errorCode: 0, errorMsg: '', inputOrOutDto: { credit_balance } }
  },
  ZezuRovoShoppingGold({ input, world }) {
    const balance = credits(world).get(String(input.customer_id))
    if (balance === undefined) return unknownAccount
    const newBalance = Math.round((balance + Number(input.value)) * 100) / 100
    if (newBalance < 0) return { errorCode: 2, errorMsg: '购物金余额不足', inputOrOutDto: null }
    credits(world).set(String(input.customer_id), newBalance)
    return { errorCode: 0, errorMsg: '', inputOrOutDto: { credit_balance: newBalance } }
  },
})

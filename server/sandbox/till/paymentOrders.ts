import { billCode, next } from '../engine/bills'
import { money, total } from '../engine/views'
import { refuse, type Fields } from '../service'
import type { World } from '../world'
import type { Account } from '../world/people'
import { dayFrom, kindName, salesOf, takings } from './takings'
import { moneyOf } from './tills'

/** The money that a shift hands in, as the till sent it. */
export interface PaymentOrder extends Fields {
  id: number
  billCode: string
  createdTime: string
  status: number
  steps: { createdTime: string; userName: string; checkResult: string }[]
}

export const paymentOrders = (world: Pick<World, 'keep'>) => world.keep('paymentOrders', () => [] as PaymentOrder[])
export const findPaymentOrder = (world: Pick<World, 'keep'>, id: unknown) =>
  paymentOrders(world).find((order) => order.id === Number(id)) ?? refuse('缴款单不存在或已被删除')

const firstId = (value: unknown) => Number([value].flat()[0]) || 0
/** The sales of a shift, by the fields of the till's request. */
function shiftOf(world: World, input: Fields) {
  return salesOf(world, {
    shopId: firstId(input.shopId),
    ...dayFrom(input.billCodeTime),
    shiftId: firstId(input.classIds),
    counterId: firstId(input.counterId),
    cashierId: firstId(input.cashierId),
  })
}

export const collections = (world: World, input: Fields) =>
  takings(shiftOf(world, input)).map(({ payTypeId, amount, ...method }) => ({
    type: 1,
    name: 'POS销售',
    ...method,
    paymentType: payTypeId,
    paymentTypeName: kindName(payTypeId),
    posAmount: amount,
  }))

export function shiftTotals(world: World, input: Fields) {
  const sales = shiftOf(world, input)
  return {
    saleQty: total(
      sales.flatMap(({ detailList }) => detailList),
      'qty',
    ),
    retailAmount: money(total(sales, 'totalAmount')),
    totalAmount: money(total(sales, 'payamount')),
    actualPayamount: moneyOf(sales.flatMap(({ scPayList }) => scPayList)),
  }
}

/** Whether there is already another order for the same shift and drawer. */
export function hasPaymentOrder(world: World, input: Fields) {
  const day = String(input.billCodeTime ?? input.saleDate).slice(0, 10)
  const [shopId, cashierId, counterId, classId] = [
    input.shopId,
    input.cashierId,
    input.counterId,
    input.classIds ?? input.classId,
  ].map(firstId)
  return paymentOrders(world).some(
    (order) =>
      order.id !== Number(input.id) &&
      order.status !== 5 &&
      order.saleDate.slice(0, 10) === day &&
      order.shopId === shopId &&
      order.cashierId === cashierId &&
      order.counterId === counterId &&
      order.classId === classId,
  )
}

const numbered = (world: World, lines: Fields[], id: number) =>
  lines.map((line) => ({ ...line, id: line.id || next(world, 'paymentLine', 1), ondutyShiftPaymentId: id }))

/** Saves a new or a changed order. */
export function savePaymentOrder(world: World, user: Account, sentOrder: Fields) {
  if (hasPaymentOrder(world, sentOrder)) refuse('该班次已有缴款单')
  const cash = total(
    sentOrder.sdOndutyShiftPaymentDtlDto.filter((row: Fields) => row.paymentType === 0),
    'amount',
  )
  if (money(cash) !== money(total(sentOrder.sdOndutyShiftPaymentDepositDto, 'depositAmount'))) refuse('存款与现金不符')
  const existingOrder = sentOrder.id ? findPaymentOrder(world, sentOrder.id) : undefined
  if (existingOrder && ![0, 3].includes(existingOrder.status)) refuse('单据已送审，不能修改')
  const id = existingOrder?.id ?? next(world, 'paymentOrder', 1)
  const now = new Date().toISOString()
  const order = {
    ...(existingOrder ?? {
      createdTime: now,
      createdBy: user.userName,
      steps: [{ createdTime: now, userName: user.userName, checkResult: '创建' }],
      checkTime: '',
    }),
    ...sentOrder,
    id,
    billCode: existingOrder?.billCode ?? billCode(world, 'JK'),
    status: 0,
    sdOndutyShiftPaymentDtlDto: numbered(world, sentOrder.sdOndutyShiftPaymentDtlDto, id),
    sdOndutyShiftPaymentDepositDto: numbered(world, sentOrder.sdOndutyShiftPaymentDepositDto, id),
  } as unknown as PaymentOrder
  if (existingOrder) Object.assign(existingOrder, order)
  else paymentOrders(world).push(order)
  return id
}

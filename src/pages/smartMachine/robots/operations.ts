import type { Text, Translate } from '@/api'

export type Operation = 7 | 1 | 2 | 4 | 5 | 6
/** The possible actions on a stuck order. The back end names the buttons that it allows. */
export const operations: { value: Operation; text: Text; buttons: readonly number[]; destroys?: boolean }[] = [
  { value: 7, text: ['CancelTask', '取消任务'], buttons: [5, 6, 7, 8, 41], destroys: true },
  { value: 1, text: ['CancelOreder', '取消订单'], buttons: [1, 11, 42], destroys: true },
  { value: 2, text: ['WorkPersonDelivery', '人工配送'], buttons: [2, 12, 32, 33, 34] },
  { value: 4, text: ['ReassignRobots', '改派机器人'], buttons: [3, 13] },
  { value: 5, text: ['RobotWarehouseDelivery', '机器人仓库配送'], buttons: [4] },
  { value: 6, text: ['ContinueWaiting', '继续等待'], buttons: [21, 22] },
]

const holds = (held: number[], buttons: readonly number[]) => buttons.some((button) => held.includes(button))
export const offered = (held: number[]) => operations.filter(({ buttons }) => holds(held, buttons))

/** The question before an operation. */
export interface Asked {
  title: string
  text: string
  /** The button that is sent once the user confirms; or a warehouse is chosen first, and this one is sent when its goods have left. */
  sends?: number
  fromWarehouse?: 2 | 4
}

/** The question and the next step, by the buttons that the order has: the first matching row counts. */
export function askedOf(operation: Operation, held: number[], minutes: number, t: Translate): Asked {
  const has = (...buttons: number[]) => holds(held, buttons)
  const first = (...buttons: number[]) => buttons.find((button) => held.includes(button))
  const label = t(...operations.find(({ value }) => value === operation)!.text)
  const onSite = t('RobotSiteTroubleshoot', '请前往机器人现场排除异常')
  const toDesk = t('RobotReturnWaiterExtract', '机器人返回房务柜台，人工前往取物')
  const toStandby = t('RobotStandby', '机器人返回待命点')
  const anew = t('ChangeWarehouseShipment', '改到仓库发货')
  if (operation === 7)
    return has(41)
      ? { title: label, text: onSite, sends: 41 }
      : { title: label, text: has(5, 8) ? toDesk : toStandby, sends: first(5, 6, 7, 8) }
  if (operation === 1)
    return has(42)
      ? { title: '', text: onSite, sends: 42 }
      : { title: '', text: t('QDQXDD', '确定取消订单?'), sends: first(1, 11) }
  if (operation === 4)
    return { title: '', text: t('WaitAssignRobots', '请耐心等待，系统会尽快分派机器人'), sends: first(3, 13) }
  if (operation === 5) return { title: t('WorkPersonDelivery', '人工配送'), text: anew, fromWarehouse: 4 }
  if (operation === 6)
    return {
      title: '',
      text: t('waitingFor5minutes', '继续等待5分钟').replace('5', String(minutes || 5)),
      sends: first(21, 22),
    }
  // Users who may send goods from a warehouse can always do so, whatever the order's state would allow.
  const how = has(2) ? { fromWarehouse: 2 as const } : { sends: first(12, 34) }
  if (has(12)) return { title: label, text: toDesk, ...how }
  if (has(32)) return { title: '', text: t('ManualDeliveryConfirm', '是否确定人工配送?'), sends: 32 }
  if (has(34)) return { title: label, text: toStandby, ...how }
  if (has(33)) return { title: label, text: onSite, sends: 33 }
  return { title: label, text: anew, ...how }
}

import type { Text, Translate } from '@/api'

/**
 * The back end's numbers for the buttons that it may allow for an order. If a button has several numbers, they stand
 * for different states of the order.
 */
const buttons = {
  /** "AtRobot": somebody has to clear the robot where it stands. */
  cancelTaskAtRobot: 41,
  cancelTaskToDesk: [5, 8],
  cancelTaskToStandby: [6, 7],
  cancelOrderAtRobot: 42,
  cancelOrder: [1, 11],
  /** Staff deliver: new goods from a warehouse, goods that the robot brings back to the desk, or those still in it. */
  deliverFromWarehouse: 2,
  deliverFromDesk: 12,
  deliverNow: 32,
  deliverAtRobot: 33,
  deliverFromStandby: 34,
  reassign: [3, 13],
  robotFromWarehouse: 4,
  wait: [21, 22],
} as const

export type Operation = 7 | 1 | 2 | 4 | 5 | 6
const cancelTask = [...buttons.cancelTaskToDesk, ...buttons.cancelTaskToStandby].sort((one, other) => one - other)
/** The possible actions on a stuck order. The back end names the buttons that it allows. */
export const operations: { value: Operation; text: Text; buttons: readonly number[]; destroys?: boolean }[] = [
  { value: 7, text: ['CancelTask', '取消任务'], buttons: [...cancelTask, buttons.cancelTaskAtRobot], destroys: true },
  {
    value: 1,
    text: ['CancelOreder', '取消订单'],
    buttons: [...buttons.cancelOrder, buttons.cancelOrderAtRobot],
    destroys: true,
  },
  {
    value: 2,
    text: ['WorkPersonDelivery', '人工配送'],
    buttons: [
      buttons.deliverFromWarehouse,
      buttons.deliverFromDesk,
      buttons.deliverNow,
      buttons.deliverAtRobot,
      buttons.deliverFromStandby,
    ],
  },
  { value: 4, text: ['ReassignRobots', '改派机器人'], buttons: buttons.reassign },
  { value: 5, text: ['RobotWarehouseDelivery', '机器人仓库配送'], buttons: [buttons.robotFromWarehouse] },
  { value: 6, text: ['ContinueWaiting', '继续等待'], buttons: buttons.wait },
]

const includesAny = (allowedButtons: number[], wanted: readonly number[]) =>
  wanted.some((button) => allowedButtons.includes(button))
export const offered = (allowedButtons: number[]) =>
  operations.filter(({ buttons }) => includesAny(allowedButtons, buttons))

/** The dialog before an operation. */
export interface Asked {
  title: string
  text: string
  /** The button whose number is sent when the user confirms. */
  sends?: number
  /** The button whose number is sent later: the user first chooses a warehouse, and the goods have to leave it. */
  fromWarehouse?: 2 | 4
}

/** The dialog and the next step, depending on the buttons that the order has. The first matching row counts. */
export function dialogOf(operation: Operation, allowedButtons: number[], minutes: number, t: Translate): Asked {
  const isAllowed = (...buttons: number[]) => includesAny(allowedButtons, buttons)
  const firstAllowed = (...buttons: number[]) => buttons.find((button) => allowedButtons.includes(button))
  const label = t(...operations.find(({ value }) => value === operation)!.text)
  const onSite = t('RobotSiteTroubleshoot', '请前往机器人现场排除异常')
  const toDesk = t('RobotReturnWaiterExtract', '机器人返回房务柜台，人工前往取物')
  const toStandby = t('RobotStandby', '机器人返回待命点')
  const viaWarehouse = t('ChangeWarehouseShipment', '改到仓库发货')
  if (operation === 7)
    return isAllowed(buttons.cancelTaskAtRobot)
      ? { title: label, text: onSite, sends: buttons.cancelTaskAtRobot }
      : {
          title: label,
          text: isAllowed(...buttons.cancelTaskToDesk) ? toDesk : toStandby,
          sends: firstAllowed(...cancelTask),
        }
  if (operation === 1)
    return isAllowed(buttons.cancelOrderAtRobot)
      ? { title: '', text: onSite, sends: buttons.cancelOrderAtRobot }
      : { title: '', text: t('QDQXDD', '确定取消订单?'), sends: firstAllowed(...buttons.cancelOrder) }
  if (operation === 4)
    return {
      title: '',
      text: t('WaitAssignRobots', '请耐心等待，系统会尽快分派机器人'),
      sends: firstAllowed(...buttons.reassign),
    }
  if (operation === 5) return { title: t('WorkPersonDelivery', '人工配送'), text: viaWarehouse, fromWarehouse: 4 }
  if (operation === 6)
    return {
      title: '',
      text: t('waitingFor5minutes', '继续等待5分钟').replace('5', String(minutes || 5)),
      sends: firstAllowed(...buttons.wait),
    }
  // Users who may send goods from a warehouse can always do so, whatever the order's state would allow.
  const nextStep = isAllowed(buttons.deliverFromWarehouse)
    ? { fromWarehouse: 2 as const }
    : { sends: firstAllowed(buttons.deliverFromDesk, buttons.deliverFromStandby) }
  if (isAllowed(buttons.deliverFromDesk)) return { title: label, text: toDesk, ...nextStep }
  if (isAllowed(buttons.deliverNow))
    return { title: '', text: t('ManualDeliveryConfirm', '是否确定人工配送?'), sends: buttons.deliverNow }
  if (isAllowed(buttons.deliverFromStandby)) return { title: label, text: toStandby, ...nextStep }
  if (isAllowed(buttons.deliverAtRobot)) return { title: label, text: onSite, sends: buttons.deliverAtRobot }
  return { title: label, text: viaWarehouse, ...nextStep }
}

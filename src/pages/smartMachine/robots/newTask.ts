import { call, rowsFrom, type Translate } from '@/api'

export const delivery = 2
export const dispatch = 4

export interface Point {
  id: number
  /** The robots' name for the place. */
  coordinateName: string
  /** The name for users. */
  coordinateAlias: string
  coordinateTypeStr: string
  floorName: string
}

/** The robots' task. */
export interface Task {
  ouId: number | ''
  /** The cabin: 0 any, 1 one door, 2 two doors, 3 a robot that serves meals. */
  orderDeviceType: number
  missionType: number
  orderSource: 3
  isEnablePassword: boolean
  priority: number
  coordinateId: number | ''
  coordinateName: string
  destinationCoordinateId: number | ''
  destinationCoordinateName: string
  productName: string
}
export const newTask = (): Task => ({
  ouId: '',
  orderDeviceType: 0,
  missionType: delivery,
  orderSource: 3,
  isEnablePassword: true,
  priority: 2,
  coordinateId: '',
  coordinateName: '',
  destinationCoordinateId: '',
  destinationCoordinateName: '',
  productName: '',
})

/** Lifts, chargers and the like can't be destinations. */
const notForPeople = ['MA', 'EV', 'LL', 'WL']
export const placesOf = (points: Point[]) =>
  points.filter(
    ({ coordinateTypeStr, coordinateName }) =>
      coordinateTypeStr === 'Location' && !notForPeople.some((part) => coordinateName.includes(part)),
  )

/** Why a task can't be sent. */
export function faultOf(task: Task, doorList: number[], t: Translate) {
  const isDelivery = task.missionType === delivery
  if (!doorList.length) return t('NoneRobotNoCreate', '暂无机器人，无法创建任务')
  if (isDelivery && !task.coordinateId) return t('SelectPickupPoint', '請選擇取物點')
  if (!task.destinationCoordinateId) return t('ChooseDestination', '請選擇目的地')
  if (isDelivery && task.coordinateId === task.destinationCoordinateId)
    return t('PickupPointDifferentDestination', '取物點和目的地不能相同')
  return isDelivery && !task.productName.trim() ? t('DeliveryItemRequired', '配送物件必填') : undefined
}

/** A robot that is only sent somewhere, or that serves meals, needs no password. */
export const hasCabinLock = ({ missionType, orderDeviceType }: Task) =>
  missionType === delivery && orderDeviceType !== 3

/**
 * The request for a task. It names no goods if the robot is only sent somewhere, and asks for a password only where one
 * is used.
 */
export function taskToSend(task: Task, passwordShow: boolean): Partial<Task> {
  const body: Partial<Task> = { ...task, isEnablePassword: passwordShow && hasCabinLock(task) && task.isEnablePassword }
  if (task.missionType === dispatch)
    for (const field of ['coordinateId', 'coordinateName', 'productName'] as const) delete body[field]
  return body
}

export const robotCalls = {
  doors: (ouId: number) =>
    call
      .get<{ doorNum: number }[]>('auv', 'AuvRobot/GetCabinDoorTypeList', { ouId })
      .then((rows) => (rows ?? []).map(({ doorNum }) => doorNum)),
  config: (ouId: number) =>
    call.get<{ isAppEnablePassword?: boolean; taskTimeoutMinutes?: number } | null>('auv', 'AuvConfig/GetByOuId', {
      ouId,
    }),
  points: async (ouId: number) => rowsFrom<Point>(await call.get('auv', 'AuvMap/GetCoordinates', { ouId })),
  create: (task: Partial<Task>) => call.post('auv', 'AuvOrder/TriggerCreateOrder', task),
}

import { expect, test } from 'vitest'
import { faultOf, newTask, placesOf, taskToSend, type Point } from './newTask'

const t = (_key: string, text: string) => text
const ready = {
  ...newTask(),
  ouId: 71,
  coordinateId: 1,
  coordinateName: 'DESK',
  destinationCoordinateId: 2,
  destinationCoordinateName: 'RM101',
  productName: '毛巾',
}

test.each([
  ['no robot', {}, [], '暂无机器人，无法创建任务'],
  ['nowhere to fetch it', { coordinateId: '' as const }, [1], '請選擇取物點'],
  ['nowhere to bring it', { destinationCoordinateId: '' as const }, [1], '請選擇目的地'],
  ['the same place', { destinationCoordinateId: 1 }, [1], '取物點和目的地不能相同'],
  ['nothing to bring', { productName: ' ' }, [1], '配送物件必填'],
  ['a robot that is only sent', { missionType: 4, coordinateId: '' as const, productName: '' }, [1], undefined],
  ['all there', {}, [1], undefined],
])("a robot's task is checked before it is sent: %s", (_case, change, doors, fault) =>
  expect(faultOf({ ...ready, ...change }, doors, t)).toBe(fault),
)

test('a robot that is only sent somewhere fetches nothing, and passwords are set only where needed', () => {
  const dispatched = taskToSend({ ...ready, missionType: 4 }, true)
  expect(dispatched).not.toHaveProperty('coordinateId')
  const isLocked = (task = {}) => taskToSend({ ...ready, ...task }, true).isEnablePassword
  expect([dispatched.isEnablePassword, isLocked({ orderDeviceType: 3 }), isLocked()]).toEqual([false, false, true])
  expect(taskToSend(ready, false)).toEqual({ ...ready, isEnablePassword: false })
})

test('lifts and chargers aren’t offered as places', () => {
  const point = (coordinateName: string, coordinateTypeStr = 'Location') =>
    ({ coordinateName, coordinateTypeStr }) as Point
  expect(
    placesOf([point('EV1'), point('CH1', 'Charger'), point('RM101'), point('ev1')]).map(
      ({ coordinateName }) => coordinateName,
    ),
  ).toEqual(['RM101', 'ev1'])
})

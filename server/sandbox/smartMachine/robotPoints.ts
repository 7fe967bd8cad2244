import { fields, floors } from '../world/machines'

export interface Point {
  id: number
  ouId: number
  coordinateName: string
  coordinateAlias: string
  coordinateTypeStr: string
  floorName: string
}

/** Rooms and desks, and places for robots only: lifts and chargers. */
export const points = (ouId: unknown): Point[] => {
  const field = fields.find(({ id }) => id === Number(ouId))
  const pointsOn = (floorName: string, index: number) => {
    const rooms = [1, 2, 3, 4, 5, 6, 7, 8].map((room) => ({
      coordinateName: `RM${index + 1}${String(room).padStart(2, '0')}`,
      coordinateAlias: `${index + 1}${String(room).padStart(2, '0')} 房`,
      coordinateTypeStr: 'Location',
    }))
    const liftAndCharger = [
      { coordinateName: `EV${index + 1}`, coordinateAlias: `${floorName} 电梯`, coordinateTypeStr: 'Location' },
      { coordinateName: `CH${index + 1}`, coordinateAlias: '充电桩', coordinateTypeStr: 'Charger' },
    ]
    return [
      ...(index
        ? []
        : [
            { coordinateName: 'DESK', coordinateAlias: '前台', coordinateTypeStr: 'Location' },
            { coordinateName: 'LINEN', coordinateAlias: '布草间', coordinateTypeStr: 'Location' },
          ]),
      ...rooms,
      ...liftAndCharger,
    ].map((point) => ({ ...point, floorName }))
  }
  return field
    ? floors.flatMap(pointsOn).map((point, index) => ({ ...point, id: field.id * 1000 + index, ouId: field.id }))
    : []
}

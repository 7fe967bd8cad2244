import { shallowRef } from 'vue'
import { useTexts } from '@/api'
import { stored, usePage } from '@/platform'

/** A house with vending machines and robots. */
export interface House {
  id: number
  ouName: string
}

/** The house in which the user works. The next user has to choose again. */
export const RoomServiceParams = stored<House>('RoomServiceParams', { in: 'local', until: 'signOut' })

export const useMachineTexts = () => useTexts('SmartVendingMachineAPP')

/** The chosen house. `load` runs whenever the page is shown, if a house is chosen. */
export function useHouse(load: (ouId: number) => unknown, onNoHouse?: () => unknown) {
  const house = shallowRef<House>()
  const readHouse = () => {
    const keptHouse = RoomServiceParams.get()
    house.value = keptHouse?.id ? keptHouse : undefined
    if (house.value) void load(house.value.id)
    else onNoHouse?.()
  }
  usePage().onShow(readHouse)
  return { house, readHouse }
}

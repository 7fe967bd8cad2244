import { shallowRef } from 'vue'
import { useTexts } from '@/api'
import { stored, usePage } from '@/platform'

/** A house with vending machines and robots. */
export interface Field {
  id: number
  ouName: string
}

/** The house in which the user works. The next user has to choose again. */
export const RoomServiceParams = stored<Field>('RoomServiceParams', { in: 'local', until: 'signOut' })

export const useMachineTexts = () => useTexts('SmartVendingMachineAPP')

/** The chosen house. `load` runs whenever the page is shown, if a house is chosen. */
export function useField(load: (ouId: number) => unknown, missing?: () => unknown) {
  const field = shallowRef<Field>()
  const read = () => {
    const kept = RoomServiceParams.get()
    field.value = kept?.id ? kept : undefined
    if (field.value) void load(field.value.id)
    else missing?.()
  }
  usePage().onShow(read)
  return { field, read }
}

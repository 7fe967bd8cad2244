import { shallowRef } from 'vue'
import { useTexts } from '@/api'
import { stored, usePage } from '@/platform'

/** A house in which machines sell and robots carry. */
export interface Field {
  id: number
  ouName: string
}

/** The house that the user works in. Whoever signs in next chooses anew. */
export const RoomServiceParams = stored<Field>('RoomServiceParams', { in: 'local', until: 'signOut' })

export const useMachineTexts = () => useTexts('SmartVendingMachineAPP')

/** The chosen field, as it is whenever the page is seen. `load` runs with it; without one there is nothing to ask. */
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

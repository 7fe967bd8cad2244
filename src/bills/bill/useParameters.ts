import { reactive } from 'vue'
import { GET_SYSTEM_PARAM, type Parameters } from '@/api'
import { kept } from '@/store'

/**
 * Parameters with their defaults: those of the user's organisation (`own`), and those of the organisation that the bill
 * belongs to (`bill`).
 */
export interface ParameterSets {
  own: Parameters
  bill: Parameters
}

/**
 * The chain's settings for a bill. They are asked for as soon as its page begins, since nearly every bill belongs to the
 * user's organisation; the answers are kept, so `load` costs nothing then.
 */
export function useParameters({ own: ownDefaults, bill: billDefaults }: ParameterSets) {
  const ouId = Number(kept.ouId.get())
  const isOwn = ([code]: [string, string]) => code in ownDefaults
  let lastRound = 0
  let loadedFor = ''
  const state = reactive({
    values: { ...ownDefaults, ...billDefaults } as Parameters,
    /** Fields stay locked until this is true. */
    ready: false,
  })

  /** Loads the settings of this organisation, and of the one that decides on batches. Returns false if that fails. */
  async function load(billOuId: number | '' = ouId, batchOuId = billOuId) {
    const round = ++lastRound
    const requestedFor = `${billOuId}/${batchOuId}`
    if (requestedFor !== loadedFor) state.ready = false
    try {
      const [users, bills, batches] = await Promise.all([
        GET_SYSTEM_PARAM({ ouId }),
        GET_SYSTEM_PARAM({ ouId: billOuId || ouId }),
        batchOuId === billOuId ? undefined : GET_SYSTEM_PARAM({ ouId: batchOuId || ouId }).catch(() => undefined),
      ])
      if (round !== lastRound) return state.ready
      const loadedEntries = [
        ...Object.entries(bills).filter((entry) => !isOwn(entry)),
        ...Object.entries(users).filter(isOwn),
        ...(batches ? [['Sys_batchmanagement', batches.Sys_batchmanagement]] : []),
      ]
      state.values = { ...ownDefaults, ...billDefaults, ...Object.fromEntries(loadedEntries) } as Parameters
      loadedFor = requestedFor
      return (state.ready = true)
    } catch (error) {
      console.error(error)
      return false
    }
  }
  return Object.assign(state, { load })
}

import { reactive } from 'vue'
import { patch } from '@/common'
import { display } from './display'
import { kept, type TillLogin } from './kept'
import { offline } from './offline'
import { resetUserValues } from './perUser'
import { posSignIn } from './posSignIn'
import { reportFilters } from './reportFilters'
import { rights, type ButtonPermission } from './rights'

const initial = () => ({
  ...display(),
  ...rights(),
  ...posSignIn(),
  ...offline(),
  ...reportFilters(),
})

export type AppState = ReturnType<typeof initial>
type Key = keyof AppState

/**
 * State that several screens share while the app runs. A sub-app's own state is in a file of its own in this room, which its
 * pages import.
 */
export const state = reactive(initial())

/** Sets a key, or a module's texts, which only exist once they have been requested. */
export function setData<K extends Key | `${string}Language`>({
  key,
  value,
}: {
  key: K
  value: K extends Key ? AppState[K] : unknown
}) {
  ;(state as Record<string, unknown>)[key] = value
}

export function setButtonPermission({ url, data }: { url: string; data: ButtonPermission }) {
  state.buttonPermissionMap[url] = data
}

interface SystemParameter {
  paraCode: string
  paraTypeId: number
  paraValue: unknown
}

/** Caches a setting. If a setting has a value for each organisation, only that of the last organisation is kept. */
export function SET_SYSTEM_PARAS(entry: { isGroupMax?: boolean; ouId: number; item: SystemParameter }) {
  const { paraCode, paraTypeId, paraValue } = entry.item
  if (paraTypeId === 1) state.systemParaCache[paraCode] = { paraTypeId, paraValue }
  if (paraTypeId === 2) {
    const slot = entry.isGroupMax ? 'groupMax' : entry.ouId
    state.systemParaCache[paraCode] = { paraTypeId, paraValue: { [slot]: paraValue } }
  }
}

export const setZoneData = (lines: AppState['zoneData']) => void (state.zoneData = lines)
export const setSkuList = (lines: AppState['scanSkuList']) => void (state.scanSkuList = lines)
export const setBuyerTempFilePath = (path: string) => void (state.buyerTempFilePath = path)

/** Forgets everything about the last user: rights, settings, the till's sign-in, report filters and the shop. */
export function forgetUser() {
  patch(state, rights(), posSignIn(), reportFilters())
  resetUserValues()
}

/** Signs the till in to a shop, a counter and a shift. */
export function login(record: TillLogin) {
  state.hasLogin = true
  state.posLogin = record
  kept.posLogin.set(record)
  kept.CrmWxToken.remove()
}

export function logout() {
  state.hasLogin = false
  state.posLogin = null
  kept.posLogin.remove()
  kept.CrmWxToken.remove()
}

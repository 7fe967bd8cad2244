import { reactive } from 'vue'
import { currentShop } from './currentShop'
import { display } from './display'
import { kept } from './kept'
import { offline } from './offline'
import { endOfUser } from './ofUser'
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
 * What more than one screen needs while the app runs. A sub-app's own state stands in a module of its own,
 * a file in this room that its pages import.
 */
export const state = reactive(initial())

/** Sets a key, or a page's texts, which are there only once they have been asked for. */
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

/** Remembers a parameter for the readers of the cache. One valued per organisation keeps the last one asked for. */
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

/** Forgets what was known for one user only: rights, parameters, the till's sign-in, what he asked reports, and the shop. */
export function forgetUser() {
  Object.assign(state, rights(), posSignIn(), reportFilters())
  currentShop.value = undefined
  endOfUser()
}

/** The till signs in to a shop, a counter and a shift. */
export function login(record: Record<string, unknown>) {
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

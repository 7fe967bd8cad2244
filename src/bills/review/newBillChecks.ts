import { call, ServerError, showError } from '@/api'
import { serverTime } from '@/common'
import { dialogs, withLoading } from '@/platform'
import { kept } from '@/store'

/* Checks by the back end before a bill is begun. Each returns whether to go on, and shows the user why not. */

async function allowed(ask: () => Promise<unknown>) {
  try {
    await withLoading('加载中', ask)
    return true
  } catch (error) {
    if (error instanceof ServerError) await dialogs.alert({ title: '提示', content: error.message })
    else showError(error)
    return false
  }
}

/** Whether the month of the user's organisation is still open. */
export function CHECK_MONTH_BALANCE() {
  const query = new URLSearchParams({
    OuId: String(Number(kept.ouId.get())),
    SbusinessTime: serverTime().toISOString(),
  })
  return allowed(() => call.post('inventoryPort', `HubInvPhysicalManagement/ValidationMonthBalanc?${query}`))
}

/** Whether a store user's shop may take part in this organisation's bills. Others always may. */
export async function CHECK_SD0086(ouid: number | '') {
  if (kept.platformType.get() !== 2) return true
  return allowed(() =>
    call.get('inventoryPort', 'PublicManagement/GetSysSD0086', { ouid, shopId: kept.CurrentShop.get()?.id }),
  )
}

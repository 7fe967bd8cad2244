import { reactive } from 'vue'
import { call } from '@/api'
import { filled, patch, pick, serverTime } from '@/common'
import { till } from '../sale/sale'

/** Which features have any data. The till doesn't send the requests of the other features. */
const allOn = () => ({
  updateTime: '' as string | number,
  isOpenBuylimitProject: true,
  isOpenPositivePriceSaleProject: true,
  isOpenPriceBargainProject: true,
  isSoldout: true,
  isOpenJointGiftActivity: true,
  isOpenBundleActivity: true,
  isOpenWholeActivity: true,
  isOpenGeneralExchActivity: true,
  isOpenPosShowProperty: true,
})
type Switches = ReturnType<typeof allOn>

export const POSCenter = reactive({
  POSFunctionActivationDeactivationManagement: allOn(),
  /** Orders on hold. */
  numberPendingOrders: 0,
})
let posCenterTimer: ReturnType<typeof setInterval> | undefined

export const isOn = (name: Exclude<keyof Switches, 'updateTime'>) =>
  POSCenter.POSFunctionActivationDeactivationManagement[name]

async function POSCenter_GetPosSaleOpenPara() {
  const { ouId, shopId, opAreaId } = till()
  /** Reads from each service only its `own` switches, whatever else its answer contains. */
  const ask = async (
    service: 'retailPort' | 'mcOuPrice' | 'basicPort',
    path: string,
    query: object,
    own: (keyof Switches)[],
  ) => {
    const answer: Partial<Switches> =
      (await call.get<Partial<Switches> | null>(service, `${path}/GetPosSaleOpenPara`, query, { quiet: true })) ?? {}
    return filled(pick(answer, own))
  }
  const answers = await Promise.all([
    ask('retailPort', 'SdPosConfig', { ouId, shopId, opAreaId }, [
      'isOpenBuylimitProject',
      'isOpenPositivePriceSaleProject',
      'isOpenPriceBargainProject',
      'isSoldout',
    ]),
    ask('mcOuPrice', 'McGetPosShopConfig', { ouId, shopId, opAreaId }, [
      'isOpenJointGiftActivity',
      'isOpenBundleActivity',
      'isOpenWholeActivity',
      'isOpenGeneralExchActivity',
    ]),
    ask('basicPort', 'SdGetPosConfig', { ouId, shopId }, ['isOpenPosShowProperty']),
  ])
  if (till().shopId !== shopId) return
  patch(POSCenter.POSFunctionActivationDeactivationManagement, ...answers, {
    updateTime: serverTime().getTime(),
  })
}

const halfHour = 1_800_000

/** Loads the switches, and again each half hour. What isn't known is on. */
export async function initPOSCenterTimer(firstLoad = false) {
  if (firstLoad)
    POSCenter.POSFunctionActivationDeactivationManagement = { ...allOn(), updateTime: serverTime().getTime() }
  await POSCenter_GetPosSaleOpenPara()
  stopPOSCenterTimer()
  posCenterTimer = setInterval(() => void POSCenter_GetPosSaleOpenPara().catch(() => {}), halfHour)
}

/** Loads switches that are older than half an hour by the clock: the timer stands still while a device sleeps. */
export async function loadOldSwitches() {
  const { updateTime } = POSCenter.POSFunctionActivationDeactivationManagement
  if (serverTime().getTime() - Number(updateTime) > halfHour) await POSCenter_GetPosSaleOpenPara().catch(() => {})
}

export const stopPOSCenterTimer = () => clearInterval(posCenterTimer)

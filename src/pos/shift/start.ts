import { watch } from 'vue'
import { call, GET_SYSTEM_PARAMS, rightsOn, ServerError } from '@/api'
import { orNothing } from '@/changes'
import { GetMemberParameters } from '@/members'
import { loadPrintConfigs } from '@/print'
import { kept, state, today, type ShopRecord } from '@/store'
import { employeesOf } from '../counter/employees'
import { GetParentByOulist, isOpensystemSever } from '../counter/organisation'
import { POSCounterPrintList } from '../counter/printers'
import { CheakPayFastPayDetailInfo } from '../counter/terminal'
import type { Currency } from '../sale/payment'
import { paymentMethodsFor } from './addresses'
import { startBeside, type Companion } from './companions'
import { till, type Employee } from '../sale/sale'
import { initPOSCenterTimer, stopPOSCenterTimer } from '../counter/switches'

let latestShopId = 0
/** A shop's parameters, with their temporary values. They are asked for on signing in, and after a reload. */
export async function getShopInfo(place: { ouId: number; shopId: number }) {
  latestShopId = place.shopId
  const groupId = kept.USER_INFO.get()?.groupId
  const [parameters, organisation] = await Promise.all([
    call.get<typeof state.parameterPreservation>('basicPort', 'BasParaConfig/GetParaByOuIdAndShopId', {
      GroupId: groupId,
      OuId: place.ouId,
      ModuleId: '',
      ShopId: place.shopId,
      SystemId: 429,
      SystemName: '',
    }),
    GET_SYSTEM_PARAMS({ ...place, hasMultialed: true }),
  ])
  // Somebody may have signed in at another shop meanwhile.
  if (latestShopId !== place.shopId) return
  state.parameterPreservation = parameters
  state.organizationParameter = organisation
}

/** Without an answer it isn't known which rights this user lacks, and the till stays closed. */
export async function loadRights() {
  // Not every service knows of registers.
  const [app, register] = await Promise.all([rightsOn('MPOS'), orNothing(rightsOn('POSCashRegister'))])
  state.POSButtonPermission = { ...app, ...register }
}

/** Loads the payment methods, the shop's currency, and the others that the methods accept. */
async function loadPayment() {
  const { ouId, shopId } = till()
  const [methods, currency] = await Promise.all([
    paymentMethodsFor(ouId),
    call.get<Currency & { faceValue?: number[] }>('basicPort', 'CurrencyManagement/GetCurrencyByOu', {
      OuId: ouId,
    }),
  ])
  if (!methods?.length || !currency) throw new ServerError('店铺没有设置收款方式')
  // The shop's own currency names its coins in another way than the others do.
  const coins = (currency.faceValue?.length ? currency.faceValue : currency.faceValues) ?? []
  const ownCurrency = { ...currency, symbol: currency.symbol || '￥', faceValues: coins }
  const currenciesById = new Map<number, Currency>([
    [ownCurrency.id, { ...ownCurrency, fixExrateValue: 1, exrateModeValue: '*' }],
  ])
  for (const method of methods) {
    const { currencyId: id, currencyCode, currencyName, currencySymbol, faceValues, exrateModeValue } = method
    const fixExrateValue = method.fixExrateValue ?? 1
    // A rate of 0 says that nobody has set one: what such money is worth isn't known.
    if (id && !currenciesById.has(id) && fixExrateValue)
      currenciesById.set(id, {
        id,
        currencyCode: currencyCode ?? '',
        currencyName,
        symbol: currencySymbol || '',
        faceValues: faceValues ?? [],
        fixExrateValue,
        exrateModeValue: exrateModeValue || '*',
      })
  }
  // Another shop's till may have been opened meanwhile.
  if (till().shopId !== shopId) return
  // A way to pay without a currency takes the shop's own.
  state.PaymentManagementData = methods.map((method) =>
    method.currencyId ? method : { ...method, currencyId: ownCurrency.id, currencyName: ownCurrency.currencyName },
  )
  state.organizationFunctionalCurrency = ownCurrency
  state.currentShopAllCurrency = [...currenciesById.values()]
}

/** The till's first prices wait this long (ms) for the organisations above its own. */
const patience = 5000
let parents: Promise<unknown> | undefined

/** How the shop shares the money of its wallets with the chain. */
function paymentSplit(properties: NonNullable<ShopRecord['shopPropertys']>) {
  const valueOf = (code: string) =>
    properties.find(({ propertyCode, propertyValueCode }) => propertyCode === code && propertyValueCode)
      ?.propertyValueCode ?? ''
  return {
    UnionPayAccountAllocationSettings: valueOf('UnionPayAccountAllocationSettings') === 'open',
    SubMerchantAccountSharing: valueOf('SubMerchantAccountSharing'),
    StoreDistributionRatio: valueOf('StoreDistributionRatio'),
  }
}

async function loadShop() {
  const { shopId } = till()
  const shop = await call.get<ShopRecord | null>('basicPort', 'ShopManagement/Get', { Id: shopId })
  if (!shop) throw new ServerError('该店铺不存在或已被停用')
  if (till().shopId === shopId) state.otherStoreInformation = { ...shop, ...paymentSplit(shop.shopPropertys ?? []) }
}

/** Switches that aren't known count as on, which only costs requests. */
const switches: Companion = {
  start: async () => {
    await initPOSCenterTimer(true)
    return stopPOSCenterTimer
  },
}

/** Services that a till can begin to sell without. */
export const loadedBeside: Companion[] = [
  // Loaded anew each day: a till that was asleep would use last night's for up to half an hour.
  { start: () => watch(today, (_now, _before, atItsEnd) => atItsEnd(startBeside([switches])), { immediate: true }) },
  { name: ['walletPayments', '扫码收款'], start: CheakPayFastPayDetailInfo.load },
  {
    name: ['receiptPrinting', '小票打印'],
    start: async () => void (state.getInfo = (await loadPrintConfigs())[0] ?? null),
  },
  { name: ['counterPrinting', '后厨和标签打印'], start: POSCounterPrintList.load },
  { name: ['memberService', '会员服务'], start: GetMemberParameters },
  { name: ['invoicing', '开票'], start: isOpensystemSever.load },
  { name: ['headOfficePromotions', '总部活动'], start: () => (parents = GetParentByOulist.load()) },
]

/**
 * Loads in parallel all that a till can't sell without. A failure is thrown, and the till stays closed. Returns the shop's
 * salespersons.
 */
export async function basicData(): Promise<Employee[]> {
  const { ouId, shopId } = till()
  const parameters = getShopInfo({ ouId, shopId })
  const [salespersons] = await Promise.all([
    parameters.then(() => employeesOf(8, { ouId, shopId })),
    loadShop(),
    loadRights(),
    loadPayment(),
    Promise.race([parents?.catch(() => {}), new Promise((resolve) => setTimeout(resolve, patience))]),
  ])
  // Each order's log names who stood at the till.
  state.EmployeeGetAllListForSelect = salespersons.map(({ id, employeeName }) => ({ id, employeeName }))
  state.GetCurrentUserEmployeeId = [kept.USER_INFO.get()?.employeeId].filter(Boolean)
  return salespersons
}

/** The user's own employee, or the shop's only one. */
export function usualSalesman(salespersons: Employee[]) {
  const own = kept.USER_INFO.get()?.employeeId
  return salespersons.find(({ id }) => id === own) ?? (salespersons.length === 1 ? salespersons[0] : undefined)
}

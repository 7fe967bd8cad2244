import { reactive, ref } from 'vue'
import { call, rowsFrom, showError, type PageAnswer } from '@/api'
import { patch } from '@/common'
import { BlockedError, useLoaded } from '@/components'
import { missingShopIn } from '@/lists'
import { events, toast, withLoading } from '@/platform'
import { employeesOf, useTillTexts } from '@/pos/counter'
import type { Employee } from '@/pos/sale'
import { hasShiftEnded, isHandedOver } from '@/pos/shift'
import { usePicks } from '@/select'
import { kept, useScope, type TillLogin } from '@/store'
import {
  emptyForm,
  ofCashier,
  ofCounter,
  ofShift,
  ofShop,
  fromUser,
  shiftNow,
  usualCounter,
  clearPeople,
  type Counter,
  type Shift,
  type ShopRow,
  type TillForm,
} from './tillForm'

interface EarlierChoice {
  ouId?: number
  shopId?: number
  employeeId?: number
  counterId?: number
}

interface Organisation {
  id: number
  ouCode: string
  ouName: string
  children?: Organisation[] | null
}
const inTree = (rows: Organisation[], id: number): Organisation | undefined =>
  rows.find((row) => row.id === id) ?? rows.map(({ children }) => inTree(children ?? [], id)).find(Boolean)
const organisation = (id: number, code = '', name = '') => ({
  organizationID: id,
  organizationalCode: code,
  organizationCode: code,
  organizationName: name,
})

const firstOf = <Row extends { id: number }>(rows: Row[], wanted: (number | undefined)[]) =>
  wanted.map((id) => rows.find((row) => row.id === id)).find((row) => row !== undefined)

/** The form of the till's sign-in: it fills in what it can, and what depends on a choice follows it. */
export function useTillForm() {
  const t = useTillTexts()
  const form = reactive({ ...emptyForm(), ...fromUser() })
  const cashiers = ref<Employee[]>([])
  const shifts = ref<Shift[]>([])
  const counters = ref<Counter[]>([])
  const inShop = kept.platformType.get() === 2
  const customerSupplierId = kept.platformType.get() === 5 ? (kept.ContactDetail.get()?.id ?? 0) : 0

  const shopRequest = () => ({
    routeName: 'POSCashRegister',
    ouIdList: [form.organizationID],
    SearchKey: '',
    shopTypeid: 0,
    customerSupplierId,
    opAreaIds: [],
    status: 1,
    operatingStatuss: [1, 2],
    filterCloesShop: true,
    SkipCount: 0,
    MaxResultCount: 20,
  })

  /** Loads the people and counters of the chosen shop. No list is used unless all have been loaded. */
  async function loadShop() {
    const place = { ouId: Number(form.organizationID), shopId: Number(form.shopID) }
    const groupID = kept.USER_INFO.get()?.groupId
    const [people, times, tills] = await Promise.all([
      employeesOf(3, place),
      call.get<PageAnswer<Shift>>('basicPort', 'SdClassProject/GetSdClasss', {
        ouid: place.ouId,
        groupID,
        shopID: place.shopId,
        status: 1,
      }),
      call.get<PageAnswer<Counter>>('basicPort', 'SdCounter/GetRetailCounters', {
        ouID: place.ouId,
        groupID,
        shopID: place.shopId,
        status: 1,
      }),
    ])
    cashiers.value = people
    shifts.value = rowsFrom(times)
    counters.value = rowsFrom(tills)
  }

  /** Chooses all that needs no question: the only cashier, the shift that is on, the usual counter. */
  function choose(earlierChoice: EarlierChoice = {}) {
    // The user's earlier choices go first, where this shop has them.
    const usualCashierIds = [earlierChoice.employeeId, kept.USER_INFO.get()?.employeeId]
    // After a handover somebody else is expected, also on the next day, unless the device is the cashier's own.
    const lastLogin = kept.posLogin.get() ?? {}
    const isOwn = Number(lastLogin.employeeTypeID) === kept.USER_INFO.get()?.employeeId
    const isRelieved = isOwn ? isHandedOver(lastLogin) : hasShiftEnded(lastLogin)
    const wanted = [kept.Currentcashierp.get()?.id, ...(isRelieved ? [] : usualCashierIds)]
    const cashier = firstOf(cashiers.value, wanted) ?? (cashiers.value.length === 1 ? cashiers.value[0] : undefined)
    const defaultShiftCode = kept.CurrentClass.get()?.classCode
    const [firstShift, ...otherShifts] = shifts.value
    // A cashier who takes over isn't offered the shift that has ended.
    const openShifts = shifts.value.filter((shift) => !isHandedOver({ ...form, ...ofShift(shift) }))
    const shift = otherShifts.length
      ? (shiftNow(openShifts) ?? openShifts.find(({ classCode }) => classCode === defaultShiftCode))
      : firstShift
    const counter =
      firstOf(counters.value, [kept.CurrentCashier.get()?.id, earlierChoice.counterId]) ?? usualCounter(counters.value)
    patch(form, cashier && ofCashier(cashier), shift && ofShift(shift), counter && ofCounter(counter))
  }

  /** The organisation of the earlier choice, by its name. Without an answer it is chosen anew. */
  async function earlierOrganisation(id: number | undefined, lastLogin: TillLogin): Promise<Partial<TillForm>> {
    if (!id) return {}
    const { organizationName, organizationalCode } = lastLogin
    if (Number(lastLogin.organizationID) === id && organizationName)
      return organisation(id, organizationalCode, organizationName)
    const tree = await call
      .get<Organisation[] | null>('basicPort', 'OuManagement/GetTreeWithOuType', { ouType: 0 }, { quiet: true })
      .catch(() => null)
    const found = inTree(tree ?? [], id)
    return found ? organisation(id, found.ouCode, found.ouName) : {}
  }

  async function begin() {
    const missing = missingShopIn(useScope())
    if (missing) throw new BlockedError(missing)
    const lastLogin = kept.posLogin.get() ?? {}
    const lastChoice = call
      .post<PageAnswer<EarlierChoice>>('retailPort', 'SdPosConfig/getInfo?printTypeId=2')
      .then(rowsFrom, (): EarlierChoice[] => [])
    // The lists are those of one organisation.
    if (!form.organizationID) {
      const ouId = (await lastChoice)[0]?.ouId || Number(lastLogin.organizationID)
      patch(form, await earlierOrganisation(ouId, lastLogin))
      if (!form.organizationID) return
    }
    const [shops, [savedChoice = {}]] = await Promise.all([
      call.post<PageAnswer<ShopRow>>('basicPort', 'ShopManagement/GetAllForSelect', {
        ...shopRequest(),
        MaxResultCount: 9999,
      }),
      lastChoice,
    ])
    const earlierChoice = {
      shopId: savedChoice.shopId || Number(lastLogin.shopID),
      employeeId: savedChoice.employeeId || Number(lastLogin.employeeTypeID),
      counterId: savedChoice.counterId || Number(lastLogin.counterId),
    }
    const shop = rowsFrom(shops).find(({ id }) => id === (inShop ? form.shopID : earlierChoice.shopId))
    if (!shop) return void (inShop && toast(t('storeNotExistOrDeactivated', '该店铺不存在或已被停用')))
    patch(form, ofShop(shop))
    await loadShop()
    choose(earlierChoice.shopId === shop.id ? earlierChoice : {})
  }
  const { result: isReady, failure, load: basicData } = useLoaded(() => begin().then(() => true))
  // Users who come here before the launcher has found their shop can continue once it is found.
  events.on('workplaceKnown', () => {
    if (!(failure.value instanceof BlockedError)) return
    patch(form, fromUser())
    void basicData()
  })

  async function selectShop(shop: ShopRow) {
    // If nothing could be loaded for a shop, choosing it again repeats the requests.
    const isLoaded = [cashiers, shifts, counters].some(({ value }) => value.length)
    if (shop.id === form.shopID && isLoaded) return
    clearPeople(form)
    patch(form, ofShop(shop))
    cashiers.value = shifts.value = counters.value = []
    await withLoading(t('LoadingText', '加载中'), loadShop).then(() => choose(), showError)
  }

  const { pick } = usePicks({
    shopId: ([shop]) => selectShop(shop as unknown as ShopRow),
    tillOu: ([row]) => {
      if (row.id === form.organizationID) return
      const { id, ouCode, ouName } = row as unknown as Organisation
      patch(form, emptyForm(), organisation(id, ouCode, ouName))
      cashiers.value = shifts.value = counters.value = []
    },
  })

  return {
    form,
    cashiers,
    shifts,
    counters,
    isReady,
    failure,
    basicData,
    shopIsFixed: inShop,
    organisationIsFixed: inShop || kept.platformType.get() === 5 || kept.USER_INFO.get()?.versionType !== 1,
    pickShop: () =>
      pick({
        title: t('REPORT002', '选店铺'),
        key: 'shopId',
        control: 'shop',
        queryKey: 'SearchKey',
        params: shopRequest(),
      }),
    pickOrganisation: () => pick({ key: 'tillOu', control: 'ou' }),
  }
}

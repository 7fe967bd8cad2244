/*
 * Prepares the till's sign-in form with organisation, shop, cashier, shift and counter.
 * `basicData` runs `begin`, which looks for the shop of the user or of the earlier sign-in, loads
 * its people, shifts and counters, and lets `choose` fill in what can be known. Each choice
 * governs the next: another shop reloads the three lists, and another organisation empties the
 * form and the lists until a shop is picked. The lists always have to be loaded before `choose`
 * runs, because it takes only what they contain.
 */
import { reactive, ref } from 'vue'
import { call, showError } from '@/api'
import { Hindrance, useAsked } from '@/components'
import { missingIn } from '@/lists'
import { toast, withLoading } from '@/platform'
import { employeesOf, useTillTexts, type Employee } from '@/pos'
import { usePicks } from '@/select'
import { kept, useScope } from '@/store'
import {
  emptyForm,
  ofCashier,
  ofCounter,
  ofShift,
  ofShop,
  ofUser,
  shiftNow,
  usualCounter,
  withoutPeople,
  type Counter,
  type Shift,
  type ShopRow,
} from './tillForm'

interface EarlierChoice {
  ouId?: number
  shopId?: number
  employeeId?: number
  counterId?: number
}

/**
 * The order of `wanted` decides, not that of the rows: wanted undefined, 7 and 3 among rows 3 and
 * 7 gives row 7. Ids that no row has are passed over, and without a match the result is undefined.
 */
const firstOf = <Row extends { id: number }>(rows: Row[], wanted: (number | undefined)[]) =>
  wanted.map((id) => rows.find((row) => row.id === id)).find((row) => row !== undefined)

/** The form of the till's sign-in: it fills in what it can, and what depends on a choice follows it. */
export function useTillForm() {
  const t = useTillTexts()
  const form = reactive({ ...emptyForm(), ...ofUser() })
  const cashiers = ref<Employee[]>([])
  const shifts = ref<Shift[]>([])
  const counters = ref<Counter[]>([])
  const inShop = kept.platformType.get() === 2
  const customerSupplierId = kept.platformType.get() === 5 ? (kept.ContactDetail.get()?.id ?? 0) : 0

  // Built at each use, since the organisation in the form can change. `begin` raises the limit of
  // 20 to 999, because it has to find one given shop in the answer.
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

  /** The people and counters of the chosen shop. None of them is taken unless all have come. */
  async function loadShop() {
    const place = { ouId: Number(form.organizationID), shopId: Number(form.shopID) }
    const groupID = kept.USER_INFO.get()?.groupId
    const [people, times, tills] = await Promise.all([
      employeesOf(3, place),
      call.get<{ items: Shift[] }>('basicPort', 'SdClassProject/GetSdClasss', {
        ouid: place.ouId,
        groupID,
        shopID: place.shopId,
        status: 1,
      }),
      call.get<{ items: Counter[] }>('basicPort', 'SdCounter/GetRetailCounters', {
        ouID: place.ouId,
        groupID,
        shopID: place.shopId,
        status: 1,
      }),
    ])
    cashiers.value = people
    shifts.value = times.items
    counters.value = tills.items
  }

  /** What needs no question: the only cashier, the shift that is on, the usual counter. */
  function choose(earlier: EarlierChoice = {}) {
    // What he has chosen for himself goes first, where this shop has it.
    const wanted = [kept.Currentcashierp.get()?.id, earlier.employeeId, kept.USER_INFO.get()?.employeeId]
    // With several cashiers and no known one among them, nobody is guessed and the choice is left
    // to the user.
    const cashier = firstOf(cashiers.value, wanted) ?? (cashiers.value.length === 1 ? cashiers.value[0] : undefined)
    const shift = shiftNow(shifts.value)
    const counter =
      firstOf(counters.value, [kept.CurrentCashier.get()?.id, earlier.counterId]) ?? usualCounter(counters.value)
    // `Object.assign` skips undefined sources, so a part that wasn't found leaves its fields as
    // they are.
    Object.assign(form, cashier && ofCashier(cashier), shift && ofShift(shift), counter && ofCounter(counter))
  }

  async function begin() {
    const missing = missingIn(useScope())
    // Thrown before anything is requested, so the form doesn't start with an incomplete scope.
    if (missing) throw new Hindrance(missing)
    const [shops, info] = await Promise.all([
      call.post<{ items: ShopRow[] }>('basicPort', 'ShopManagement/GetAllForSelect', {
        ...shopRequest(),
        MaxResultCount: 999,
      }),
      call
        .post<{ items: EarlierChoice[] }>('retailPort', 'SdPosConfig/getInfo?printTypeId=2')
        .catch(() => ({ items: [] })),
    ])
    const last = kept.posLogin.get() ?? {}
    const [saved = {}] = info.items
    // What the service has saved goes before what this device kept. `||` passes over 0 as well as
    // a missing id: a saved 0 and a kept '12' give 12. With neither, `Number(undefined)` is NaN,
    // which equals no id.
    const earlier = {
      shopId: saved.shopId || Number(last.shopID),
      employeeId: saved.employeeId || Number(last.employeeTypeID),
      counterId: saved.counterId || Number(last.counterId),
    }
    const shop = shops.items.find(({ id }) => id === (inShop ? form.shopID : earlier.shopId))
    // Only a user tied to a shop is told that it is missing. For others this counts as a normal
    // start: the form opens without a shop, and they pick one.
    if (!shop) return void (inShop && toast(t('storeNotExistOrDeactivated', '该店铺不存在或已被停用')))
    Object.assign(form, ofShop(shop))
    await loadShop()
    // The earlier cashier and counter count only if they were chosen in this same shop; in another
    // one the usual choices apply.
    choose(earlier.shopId === shop.id ? earlier : {})
  }
  const { found: isReady, failed, load: basicData } = useAsked(() => begin().then(() => true))

  async function selectShop(shop: ShopRow) {
    if (shop.id === form.shopID) return
    withoutPeople(form)
    Object.assign(form, ofShop(shop))
    // Emptied before the request, so that nobody from the former shop can be chosen meanwhile. If
    // loading fails, the lists stay empty and `choose` isn't run.
    cashiers.value = shifts.value = counters.value = []
    await withLoading(t('LoadingText', '加载中'), loadShop).then(() => choose(), showError)
  }

  const { pick } = usePicks({
    shopId: ([shop]) => selectShop(shop as unknown as ShopRow),
    tillOu: ([row]) => {
      if (row.id === form.organizationID) return
      const { ouCode, ouName } = row as unknown as { ouCode: string; ouName: string }
      // Starts from the empty form, so the shop and everything below it go together with the old
      // organisation.
      Object.assign(form, emptyForm(), {
        organizationID: row.id,
        organizationalCode: ouCode,
        organizationCode: ouCode,
        organizationName: ouName,
      })
      cashiers.value = shifts.value = counters.value = []
    },
  })

  return {
    form,
    cashiers,
    shifts,
    counters,
    isReady,
    failed,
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

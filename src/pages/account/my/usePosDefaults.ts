import { computed, reactive, ref, shallowRef } from 'vue'
import { call, rowsFrom, session, showError, type Text, type Translate } from '@/api'
import { toast, withLoading } from '@/platform'
import { currentShop, kept } from '@/store'

interface Kind {
  key: 'counter' | 'shifts' | 'employee'
  label: Text
  noneText: Text
  /** How a choice is stored and shown. */
  chosen: () => { id: number | string; name: string } | undefined
  keep: (id: number | string, name: string) => void
  /** The fields of the till's own sign-in, used where nothing has been chosen. */
  ofLogin: [id: string, name: string]
  load: (place: { ouId: number; shopId: number; groupId?: number }) => Promise<{ id: number | string; name: string }[]>
}

const kinds: Kind[] = [
  {
    key: 'counter',
    label: ['Counter', '收银台'],
    noneText: ['NoCashRegisterAvailable', '没有可用收银台'],
    ofLogin: ['counterId', 'counterName'],
    chosen: () => idAndName(kept.CurrentCashier.get(), 'id', 'counterName'),
    keep: (id, counterName) => kept.CurrentCashier.set({ id: Number(id), counterName }),
    load: async ({ ouId, shopId, groupId }) =>
      rowsFrom<{ id: number; counterName: string }>(
        await call.get(
          'basicPort',
          'SdCounter/GetRetailCounters',
          { ouID: ouId, groupID: groupId, shopID: shopId },
          { quiet: true },
        ),
      ).map(({ id, counterName }) => ({ id, name: counterName })),
  },
  {
    key: 'shifts',
    label: ['Shift', '班次'],
    noneText: ['NoAvailableShifts', '没有可用班次'],
    ofLogin: ['shifts', 'shiftsName'],
    chosen: () => idAndName(kept.CurrentClass.get(), 'classCode', 'className'),
    keep: (classCode, className) => kept.CurrentClass.set({ classCode: String(classCode), className }),
    load: async ({ ouId, shopId, groupId }) =>
      rowsFrom<{ classCode: string; className: string }>(
        await call.get(
          'basicPort',
          'SdClassProject/GetSdClasss',
          { ouid: ouId, shopID: shopId, groupID: groupId },
          { quiet: true },
        ),
      ).map(({ classCode, className }) => ({ id: classCode, name: className })),
  },
  {
    key: 'employee',
    label: ['Cashier', '收银员'],
    noneText: ['NoCashierAvailable', '没有可用收银员'],
    ofLogin: ['employeeTypeID', 'employeeTypeName'],
    chosen: () => idAndName(kept.Currentcashierp.get(), 'id', 'employeeName'),
    keep: (id, employeeName) => kept.Currentcashierp.set({ id: Number(id), employeeName }),
    load: async ({ ouId, shopId }) =>
      rowsFrom<{ id: number; employeeName: string }>(
        await call.post(
          'basicPort',
          'EmployeeManagement/GetAllListForSelect',
          { ouId: [ouId], status: 1, shopEmployeeType: { shopId: [shopId], typeId: 3 } },
          { quiet: true },
        ),
      ).map(({ id, employeeName }) => ({ id, name: employeeName })),
  },
]

const idAndName = (record: object | undefined, id: string, name: string) => {
  const fields = record as Record<string, string> | undefined
  return fields?.[name] ? { id: fields[id], name: fields[name] } : undefined
}

/** The counter, shift and cashier with which the till begins. Only a shop that the user has chosen has these defaults. */
export function usePosDefaults(t: Translate) {
  const hasChosenShop = ref(false)
  const optionsByKind = reactive<Partial<Record<Kind['key'], { id: number | string; name: string }[]>>>({})
  const valuesByKind = reactive<Partial<Record<Kind['key'], { id: number | string; name: string }>>>({})
  const openKind = shallowRef<Kind>()

  /** The user's choice, else the till's last sign-in, else the first one. */
  function defaultOf({ key, chosen, ofLogin }: Kind) {
    const candidates = [chosen(), idAndName(kept.posLogin.get(), ...ofLogin)].filter((one) => !!one)
    // Those of another shop aren't on the list.
    const options = optionsByKind[key]
    return options
      ? (candidates.find(({ id }) => options.some((one) => String(one.id) === String(id))) ?? options[0])
      : candidates[0]
  }
  const placeNow = () => ({
    ouId: Number(kept.ouId.get()),
    shopId: Number(kept.CurrentShopID.get()),
    groupId: session.user.value?.groupId,
  })
  let listedShopId = 0

  function refresh() {
    hasChosenShop.value = Number(kept.platformType.get()) === 2 && currentShop.value?.type === 0
    if (!hasChosenShop.value) return
    const place = placeNow()
    for (const kind of kinds) {
      if (listedShopId !== place.shopId) delete optionsByKind[kind.key]
      valuesByKind[kind.key] = defaultOf(kind)
      kind.load(place).then(
        (rows) => {
          if (place.shopId !== Number(kept.CurrentShopID.get())) return
          optionsByKind[kind.key] = rows
          valuesByKind[kind.key] = defaultOf(kind)
        },
        (error) => console.error(error),
      )
    }
    listedShopId = place.shopId
  }

  return {
    refresh,
    hasChosenShop,
    rows: computed(() =>
      kinds.map((kind) => ({
        key: kind.key,
        label: t(...kind.label),
        value: valuesByKind[kind.key]?.name,
        open: () => openDialog(kind),
      })),
    ),
    /** The options of the open choice. */
    choice: computed(
      () =>
        openKind.value && {
          title: t(...openKind.value.label),
          rows: optionsByKind[openKind.value.key] ?? [],
          chosen: valuesByKind[openKind.value.key]?.id,
        },
    ),
    close: () => void (openKind.value = undefined),
    choose(id: number | string) {
      const { key, keep } = openKind.value!
      const row = optionsByKind[key]!.find((one) => one.id === id)!
      keep(id, row.name)
      valuesByKind[key] = row
      openKind.value = undefined
    },
  }

  async function openDialog(kind: Kind) {
    // A list that couldn't be loaded isn't empty.
    optionsByKind[kind.key] ??= await withLoading(t('loading', '加载中'), () => kind.load(placeNow())).catch(
      (error) => void showError(error),
    )
    if (!optionsByKind[kind.key]) return
    if (!optionsByKind[kind.key]?.length) return toast(t(...kind.noneText), { position: 'bottom' })
    openKind.value = kind
  }
}

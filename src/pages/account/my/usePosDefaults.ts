import { computed, reactive, ref, shallowRef } from 'vue'
import { call, rowsFrom, session, showError, type Text, type Translate } from '@/api'
import { toast, withLoading } from '@/platform'
import { currentShop, kept } from '@/store'

interface Kind {
  key: 'counter' | 'shifts' | 'employee'
  label: Text
  none: Text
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
    none: ['NoCashRegisterAvailable', '没有可用收银台'],
    ofLogin: ['counterId', 'counterName'],
    chosen: () => named(kept.CurrentCashier.get(), 'id', 'counterName'),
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
    none: ['NoAvailableShifts', '没有可用班次'],
    ofLogin: ['shifts', 'shiftsName'],
    chosen: () => named(kept.CurrentClass.get(), 'classCode', 'className'),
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
    none: ['NoCashierAvailable', '没有可用收银员'],
    ofLogin: ['employeeTypeID', 'employeeTypeName'],
    chosen: () => named(kept.Currentcashierp.get(), 'id', 'employeeName'),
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

const named = (record: object | undefined, id: string, name: string) => {
  const fields = record as Record<string, string> | undefined
  return fields?.[name] ? { id: fields[id], name: fields[name] } : undefined
}

/** The counter, shift and cashier with which the till begins. Only a shop that the user has chosen has these defaults. */
export function usePosDefaults(t: Translate) {
  const applies = ref(false)
  const lists = reactive<Partial<Record<Kind['key'], { id: number | string; name: string }[]>>>({})
  const shown = reactive<Partial<Record<Kind['key'], { id: number | string; name: string }>>>({})
  const asked = shallowRef<Kind>()

  /** The user's choice, else the till's last sign-in, else the first one. */
  function usual({ key, chosen, ofLogin }: Kind) {
    const own = [chosen(), named(kept.posLogin.get(), ...ofLogin)].filter((one) => !!one)
    // Those of another shop aren't on the list.
    const here = lists[key]
    return here ? (own.find(({ id }) => here.some((one) => String(one.id) === String(id))) ?? here[0]) : own[0]
  }
  const placeNow = () => ({
    ouId: Number(kept.ouId.get()),
    shopId: Number(kept.CurrentShopID.get()),
    groupId: session.user.value?.groupId,
  })
  let listedFor = 0

  function refresh() {
    applies.value = Number(kept.platformType.get()) === 2 && currentShop.value?.type === 0
    if (!applies.value) return
    const place = placeNow()
    for (const kind of kinds) {
      if (listedFor !== place.shopId) delete lists[kind.key]
      shown[kind.key] = usual(kind)
      kind.load(place).then(
        (rows) => {
          if (place.shopId !== Number(kept.CurrentShopID.get())) return
          lists[kind.key] = rows
          shown[kind.key] = usual(kind)
        },
        (error) => console.error(error),
      )
    }
    listedFor = place.shopId
  }

  return {
    refresh,
    applies,
    rows: computed(() =>
      kinds.map((kind) => ({
        key: kind.key,
        label: t(...kind.label),
        value: shown[kind.key]?.name,
        open: () => openDialog(kind),
      })),
    ),
    /** The options of the open choice. */
    choice: computed(
      () =>
        asked.value && {
          title: t(...asked.value.label),
          rows: lists[asked.value.key] ?? [],
          chosen: shown[asked.value.key]?.id,
        },
    ),
    close: () => void (asked.value = undefined),
    choose(id: number | string) {
      const { key, keep } = asked.value!
      const row = lists[key]!.find((one) => one.id === id)!
      keep(id, row.name)
      shown[key] = row
      asked.value = undefined
    },
  }

  async function openDialog(kind: Kind) {
    // A list that couldn't be loaded isn't empty.
    lists[kind.key] ??= await withLoading(t('loading', '加载中'), () => kind.load(placeNow())).catch(
      (error) => void showError(error),
    )
    if (!lists[kind.key]) return
    if (!lists[kind.key]?.length) return toast(t(...kind.none), { position: 'bottom' })
    asked.value = kind
  }
}

import { nextTick, reactive, ref, watch } from 'vue'
import { call, showError, type Translate, rowsFrom } from '@/api'
import type { HeaderForm } from '@/bills/bill'
import { useChoices } from '@/bills/header'
import { patch, readDate } from '@/common'
import { dialogs, toast } from '@/platform'
import { dictRequest, ouRequest, stockRequest, type SelectRow } from '@/select'
import {
  chooseDate,
  mayTick,
  missingField,
  withScope,
  type DateField,
  type DateRule,
  type OptionBox,
  type OrderHeader,
} from '@/stocktaking'
import type { Scope } from '@/store'

export type PickedField = 'ou' | 'stock' | 'employee' | 'scope'

/** Notes on what each range does to goods that nobody counts. */
export const scopeNotes = (t: Translate): Record<string, string> => ({
  1: t('scopeAll', '没盘到的商品库存会变为 0；多人盘点只开一张单'),
  2: t('scopeByConditions', '符合条件而没盘到的商品，库存会变为 0'),
  3: t('scopeCounted', '只改盘到的商品；同款放在几处的，都盘在这张单里'),
})

interface Surroundings {
  t: Translate
  scope: Scope
  dates: DateRule
}

/** The fields of an order's header: `useStocktaking` shows some on the order, `useHeaderPage` all of them. */
export function useHeaderFields(form: HeaderForm<OrderHeader>, { t, scope, dates }: Surroundings) {
  /** The shops that belong to the warehouse; counters are looked for there. */
  const shopId = ref<number[]>([])

  async function getShopIds() {
    shopId.value = []
    const { stockId, stockTypeId } = form.header
    if (stockTypeId !== 1 || !stockId) return
    try {
      const body = { stockIds: [stockId], dataPermission: false, skipCount: 0, maxResultCount: 10 }
      const shops = rowsFrom<{ id: number }>(
        await call.post('basicPort', 'ShopManagement/GetAllForSelect', body, { quiet: true }),
      )
      // The user may have chosen another meanwhile.
      if (stockId === form.header.stockId) shopId.value = shops.map(({ id }) => id)
    } catch (error) {
      showError(error)
    }
  }
  watch(() => [form.header.stockId, form.header.stockTypeId], getShopIds, { immediate: true })

  const change = (changes: Partial<OrderHeader>) => void patch(form.header, changes)
  const isStoreUsers = () => scope.isStore

  const choices = useChoices<OrderHeader, PickedField>(form, {
    ou: {
      isLocked: isStoreUsers,
      request: () => ouRequest('ou'),
      take({ id, ouName }: SelectRow) {
        // Choosing the same again keeps what depends on it, here and below.
        if (String(id) === String(form.header.ouId)) return false
        change({
          ouId: id as number,
          ouName: ouName as string,
          stockId: '',
          stockName: '',
          stockTypeId: undefined,
          firstCounter: '',
        })
      },
    },
    stock: {
      isLocked: isStoreUsers,
      request: () =>
        stockRequest(
          'stock',
          { RouteName: 'stocktakingOrder', OuId: form.header.ouId, containOoss: 1 },
          { contactControl: true },
        ),
      take({ id, stockName, stockTypeId }: SelectRow) {
        if (String(id) === String(form.header.stockId)) return false
        change({
          stockId: id as number,
          stockName: stockName as string,
          stockTypeId: stockTypeId as number,
          firstCounter: '',
        })
      },
    },
    employee: {
      request() {
        const byShop = shopId.value.length > 0
        return {
          key: 'employee',
          control: 'employee',
          leftProp: 'employeeName',
          rightProp: '',
          params: {
            DeptId: '',
            DeptName: '',
            EmployeeCode: '',
            EmployeeName: '',
            Mobile: '',
            OuId: [form.header.ouId],
            OuName: '',
            SearchKey: '',
            ShopName: '',
            Sorting: '',
            Status: 1,
            ShopId: byShop ? shopId.value : '',
            StockId: byShop ? '' : form.header.stockId,
            TypeId: byShop ? '' : [2],
          },
        }
      },
      take: ({ employeeName }: SelectRow) => change({ firstCounter: employeeName as string }),
    },
    scope: {
      // The goods were listed for this range.
      isLocked: () => !!form.header.id,
      request: () => ({
        ...dictRequest('scope', t('stocktakingScope', '盘点范围'), 'INV_StockCountScope'),
        notes: scopeNotes(t),
      }),
      take({ itemValue, itemName }: SelectRow) {
        if (String(itemValue) === String(form.header.scopeId)) return false
        change(withScope(itemValue as string, itemName as string))
      },
    },
  })

  return reactive({
    ...choices,
    form,
    t,
    shopId,

    async setDate(field: DateField, text: string) {
      if (!text || !form.isModifiable) return
      const { changes, refusal } = chooseDate(form.header, field, readDate(text), dates)
      change(changes)
      if (Object.keys(changes).length) form.isModify = true
      if (refusal) await dialogs.alert(t(...refusal))
    },

    /** Sets one of the option boxes. */
    async checkboxChange(box: OptionBox, on: boolean) {
      if (!form.isModifiable) return
      const isAllowed = mayTick(form.header, box, on)
      form.header[box] = on
      if (isAllowed) return void (form.isModify = true)
      toast(t('AtLeastOneStockScope', '库存商品范围至少勾选一项'))
      // The checkbox must be drawn anew.
      await nextTick()
      form.header[box] = true
    },

    setConditions(conditions: Pick<OrderHeader, 'productFilterJson' | 'productFilterDescription'>) {
      change(conditions)
      form.isModify = true
    },

    /** Whether the header is complete; otherwise the user has been told what is missing. */
    paramsChecker() {
      const missing = missingField(form.header)
      if (missing) toast(t(...missing))
      return !missing
    },
  })
}

export type HeaderFields = ReturnType<typeof useHeaderFields>

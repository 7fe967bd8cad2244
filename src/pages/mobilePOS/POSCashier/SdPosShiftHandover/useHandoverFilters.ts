import { computed, reactive, ref } from 'vue'
import { call, serviceUrl, showError } from '@/api'
import { GetUTCDateStr } from '@/common'
import { storage, toast } from '@/platform'
import { boundsOf, employeesOf, useTillTexts, type Period } from '@/pos'
import { usePicks, type SelectRow } from '@/select'
import { useScope } from '@/store'
import { couponParam } from './handovers'

/** By the numbers that the quick dates have. */
const quickDates: Record<number, Period> = { 2: 'yesterday', 1: 'today', 3: 'last7days', 4: 'last30days' }
const custom = 5

/** What the list of handovers is narrowed by. Store users keep their shop, customer users their customer. */
export function useHandoverFilters() {
  const t = useTillTexts()
  const scope = useScope()
  const own = () => ({
    ...couponParam(),
    ...(scope.isStore && { shopId: [Number(storage.get('CurrentShopID'))], shopName: String(storage.get('CurrentShopName') ?? '') }),
    ...(scope.isCustomer && { customerId: storage.get('ContactDetail')?.id }),
  })
  const chosen = reactive({ ...own(), className: '', employeeTypeName: '', cashierId: [] as number[] })
  const checkedtime = ref(1)
  const range = ref<Date[]>(boundsOf('last7days').map((day) => new Date(day)))

  const query = computed(() => {
    const { className: _shift, employeeTypeName: _cashier, cashierId, ...couponParams } = chosen
    const days = checkedtime.value === custom ? range.value : boundsOf(quickDates[checkedtime.value])
    const [saleStartTIme, saleEndTIme] = days.map((day) => GetUTCDateStr(day))
    return { ...couponParams, saleStartTIme, saleEndTIme, ...(cashierId.length && { cashierId }) }
  })

  const place = () => ({ ouId: chosen.ouId[0], shopId: chosen.shopId[0] })
  const withoutPeople = { classCode: [], classIds: [], className: '', cashierId: [], employeeTypeName: '' }
  const { pick, pickInTree } = usePicks({
    outOu: ([{ key, name }]) => void Object.assign(chosen, withoutPeople, { ouId: [Number(key)], ouName: String(name), shopId: [], shopName: '' }),
    shopId: ([{ id, shopName }]) => void Object.assign(chosen, withoutPeople, { shopId: [Number(id)], shopName: String(shopName) }),
    classID: ([{ id, classCode, className }]) => void Object.assign(chosen, { classIds: [Number(id)], classCode: [classCode], className }),
    employeeID: ([{ id, employeeName }]) => void Object.assign(chosen, { cashierId: [Number(id)], employeeTypeName: employeeName }),
  })

  function pickOrganisation() {
    return pickInTree({
      title: t('SelectOu', '选组织'), buttonText: t('Save', '保存'), buttonTextAll: t('selectAll', '选择全部'), placeholderText: t('SelectOu', '搜索名称'), label: 'ouName', value: 'id', key: 'outOu',
      childrenKey: 'children', type: 'get', queryKey: 'ouName', multiple: false, params: { ouType: 2 }, url: serviceUrl('basicPort', 'OuManagement/GetTreeWithOuType'),
    })
  }
  function pickShop() {
    const customerSupplierId = scope.isCustomer ? (storage.get('ContactDetail')?.id ?? 0) : 0
    return pick({
      title: t('REPORT002', '选店铺'), key: 'shopId', leftProp: 'shopCode', rightProp: 'shopName', type: 'post', queryKey: 'SearchKey', url: serviceUrl('basicPort', 'ShopManagement/GetAllForSelect'),
      params: { routeName: 'logqueryReport', ouId: place().ouId || '', SearchKey: '', customerSupplierId },
    })
  }

  /** Shifts and cashiers belong to a shop. */
  async function pickOfShop(key: 'classID' | 'employeeID') {
    const { ouId, shopId } = place()
    if (!ouId) return toast(t('PleaseBusinessOu', '请选择业务组织'))
    if (!shopId) return toast(t('PleaseShop', '请选择店铺'))
    try {
      if (key === 'employeeID') return await pick({ key, title: t('Cashier', '收银员'), leftProp: 'employeeCode', rightProp: 'employeeName', options: await employeesOf(3, { ouId, shopId }) })
      const asked = { ouIds: [ouId], shopIds: [shopId], keyWords: '', sorting: '', skipCount: 0, maxResultCount: 9999 }
      const { items } = await call.post<{ items: SelectRow[] | null }>('basicPort', 'SdClassProject/GetClassListByScope', asked)
      if (!items?.length) return toast(t('NoAvailableShifts', '没有可用班次'), { position: 'bottom' })
      await pick({ key, title: t('Frequencys', '班次'), leftProp: 'classCode', rightProp: 'className', options: items })
    } catch (error) {
      showError(error)
    }
  }

  return {
    query, checkedtime, range, custom,
    /** In the order in which they are offered. */
    timeDate: computed(() => [
      { value: 2, text: t('yesterday', '昨日') }, { value: 1, text: t('SameDay', '今日') }, { value: 3, text: t('BatchMod_seven', '近7天') }, { value: 4, text: t('nearlyThirtyDays', '近30天') },
      { value: custom, text: t('customCode', '自定义') },
    ]),
    onSelected(from?: Date, to?: Date) {
      if (from && to) range.value = [from, to]
    },
    filters: computed(() => [
      { label: t('organisation', '组织'), value: chosen.ouName, pick: pickOrganisation, isFixed: scope.isStore || scope.isCustomer },
      { label: t('ShopName', '店铺名称'), value: chosen.shopName, pick: pickShop, isFixed: scope.isStore },
      { label: t('Frequencys', '班次'), value: chosen.className, pick: () => pickOfShop('classID') },
      { label: t('Cashier', '收银员'), value: chosen.employeeTypeName, pick: () => pickOfShop('employeeID') },
    ]),
    reset: () => void Object.assign(chosen, withoutPeople, own()),
  }
}

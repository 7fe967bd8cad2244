import { computed, ref } from 'vue'
import { showError } from '@/api'
import { add } from '@/common/posArithmetic'
import { navigateForPad, tellFailure, type PagedList } from '@/components'
import { device, dialogs, pageAddress, toast, withLoading } from '@/platform'
import { ordersIn, QueryQrFoodOrderList, shownOrders, takeOffList, type FoodOrder } from '@/foodOrders'
import { briefly, useTillTexts } from '@/pos/counter'
import { stepOf } from './steps'

const details =
  '/pages/mobilePOS/orderingCenter/orderingCenterDetails/orderingCenterDetailsRouter/orderingCenterDetailsRouter'

/** Shows an order: beside the list on a tablet, above it on a phone. */
export const handleClickOrder = ({ id, saleTypeId }: FoodOrder) =>
  navigateForPad('reset', {
    // An order found by a search may have another state than the open tab.
    url: pageAddress(details, { id, activetab: saleTypeId || shownOrders.value.saleTypeId }),
    control: 'right',
  })

/** Moves an order to its next state and shows the result. Returns false when the state stays the same. */
export function useSteps() {
  const t = useTillTexts()
  return async function updateQrFoodStatus(order: FoodOrder) {
    const step = stepOf(order.saleTypeId)
    if (!step) return false
    let isDone = true
    // The mask stays until the list shows how far the order is: until then it could be tapped again.
    await withLoading(t('LoadingText', '加载中'), async () => {
      try {
        const waitReason = await step.work(order)
        takeOffList(order)
        if (waitReason)
          void dialogs.alert(
            order.saleTypeId === 402
              ? t('foodPapersFollow', '已接单。{0} 小票稍后会自动打印。', waitReason)
              : t('guestNotNotified', '餐品已完成，但没有通知到顾客。{0}', waitReason),
          )
        else toast(t(...step.doneText(order)), { icon: 'success' })
      } catch (error) {
        isDone = false
        // Also after a lost answer: the order's state was looked up then.
        toast((error as Error).message)
      }
      await QueryQrFoodOrderList({ ...shownOrders.value, billCode: '' }, briefly).catch(showError)
    })
    return isDone
  }
}

/** The day's orders of the tab on view. */
export function useFoodOrders() {
  /** True from the start, because after a reload the till opens first. */
  const loading = ref(true)
  const failure = ref<unknown>()
  const items = computed(() => ordersIn(shownOrders.value.saleTypeId))

  async function loadOrders(change: Partial<typeof shownOrders.value> = {}) {
    loading.value = true
    failure.value = undefined
    try {
      await QueryQrFoodOrderList({ ...shownOrders.value, ...change })
    } catch (error) {
      failure.value = error
      if (items.value.length) showError(error)
      else tellFailure(error)
    } finally {
      loading.value = false
    }
  }
  const list = {
    items,
    loading,
    failed: failure,
    total: computed(() => items.value.length),
    hasMore: computed(() => loading.value && !items.value.length),
    isEmpty: computed(() => !loading.value && !failure.value && !items.value.length),
    refresh: () => loadOrders(),
    retry: () => loadOrders(),
    loadMore: () => Promise.resolve(),
  } as unknown as PagedList<FoodOrder>

  const totalAmount = computed(() => items.value.reduce((sum, { payamount }) => add(sum, payamount), 0))
  const filterField = <K extends 'saleTypeId' | 'billCode' | 'salesTime'>(name: K) =>
    computed({ get: () => shownOrders.value[name], set: (value) => void loadOrders({ [name]: value }) })
  return {
    list,
    loadOrders,
    totalAmount,
    activetab: filterField('saleTypeId'),
    billCode: filterField('billCode'),
    salesTime: filterField('salesTime'),
  }
}

/** On a tablet the details close when their order leaves the list. */
export const clearPane = () => void (device.isPad && navigateForPad('clear', { control: 'right' }))

/*
 * Shows one cart line and passes changes to it on to the till's functions. The line is computed
 * from the cart by the `seq` in the page's address, so it follows what those functions do there.
 * Attachments, salespeople and flavours load side by side once the till is open, and none waits
 * for another. `asking` names the one chooser that is open: the opening functions set it when
 * there is something to choose, and a choice clears it.
 */
import { computed, ref, shallowRef, watch } from 'vue'
import { call, showError } from '@/api'
import type { StoredFile } from '@/files'
import { pageAddress, toast, usePage, withLoading } from '@/platform'
import {
  cart,
  clickBatchChange,
  employeesOf,
  flavorTabs,
  iSsourceBillNo,
  ParameterHandle,
  refundReasons,
  returnRefundReasons,
  saveFlavorModification,
  selectsalesman,
  till,
  useOpenTill,
  useTillTexts,
  type Employee,
  type FlavorTab,
  type ReturnReason,
} from '@/pos'

/** One line of the cart, with all that can be said about it. */
export function useLine() {
  const { query, stack } = usePage()
  const t = useTillTexts()
  const line = computed(() => cart().find(({ seq }) => seq === query.number('seq')) ?? cart()[0])
  const productAttachments = shallowRef<StoredFile[]>([])
  const salespersons = shallowRef<Employee[]>([])
  const asking = ref<'salesman' | 'reason'>()
  const reasons = shallowRef<ReturnReason[]>([])
  const flavors = shallowRef<FlavorTab[]>()

  async function GetProductPropertyAndAttachmentList() {
    const known = line.value.productAttachments as StoredFile[] | undefined
    if (known?.length) return void (productAttachments.value = known)
    const found = await call.get<{ productAttachmentList?: StoredFile[] } | null>(
      'basicPort',
      'ProductPropertyManagement/GetProductPropertyAndAttachmentList',
      { productID: line.value.productId },
    )
    productAttachments.value = found?.productAttachmentList ?? []
  }
  useOpenTill(() => {
    if (!line.value) return stack.back()
    if (!line.value.packageId) void GetProductPropertyAndAttachmentList().catch(showError)
    void employeesOf(8, till()).then((found) => (salespersons.value = found ?? []), showError)
    // A failure here is not shown; it just leaves `mayChangeFlavor` false.
    void flavorTabs(line.value).then(
      (tabs) => (mayChangeFlavor.value = tabs.length > 0),
      () => {},
    )
  })
  // The line may leave the cart while it is looked at.
  watch(line, (now) => now || stack.back())

  function openSalesmen() {
    if (!salespersons.value.length) return toast(t('NoSalesperson', '没有营业员'), { position: 'bottom' })
    // A line with a negative quantity for which `iSsourceBillNo` holds keeps its salesperson
    // unless SD0205 is set. The tap then does nothing.
    if (line.value.qty < 0 && iSsourceBillNo(line.value) && !ParameterHandle('SD0205')) return
    asking.value = 'salesman'
  }

  const mayChangeFlavor = ref(false)
  // Errors are shown here, so callers don't catch; they put an empty value in place of the missing
  // answer.
  const load = async <T>(ask: () => Promise<T>) =>
    withLoading(t('LoadingText', '数据查询中，请稍候'), ask).catch(showError)
  return {
    t,
    line,
    productAttachments,
    salespersons,
    asking,
    reasons,
    flavors,
    mayChangeFlavor,
    openSalesmen,
    changeBatch: () => clickBatchChange(line.value),
    openCodes: () =>
      stack.open(pageAddress('/pages/mobilePOS/uniqueCodeList/uniqueCodeList', { data: { seq: line.value.seq } })),
    openGifts: () => stack.open(pageAddress('/pages/mobilePOS/giftModify/giftModify', { seq: line.value.seq })),
    async openReasons() {
      reasons.value = (await load(refundReasons)) ?? []
      if (reasons.value.length) asking.value = 'reason'
      else toast(t('notData', '没有可用数据'))
    },
    openFlavors: async () => void (flavors.value = (await load(() => flavorTabs(line.value))) ?? undefined),
    saveFlavors: (tabs: FlavorTab[]) => saveFlavorModification(tabs, line.value),
    chooseSalesman(id: number) {
      selectsalesman(
        line.value.seq,
        salespersons.value.find((employee) => employee.id === id)!,
      )
      asking.value = undefined
    },
    chooseReason(id: number) {
      // The `id` has to come from the loaded reasons. The line's `seq` goes last here, while
      // `selectsalesman` takes it first.
      returnRefundReasons(
        reasons.value.find((reason) => reason.id === id)!,
        line.value.seq,
      )
      asking.value = undefined
    },
  }
}

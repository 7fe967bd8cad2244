import { computed, ref, shallowRef } from 'vue'
import { call, showError } from '@/api'
import { toast, withLoading } from '@/platform'
import { loadLabelTemplates, useLabelPrinting } from '@/print'
import { usePicks } from '@/select'
import { printSETtemplate } from './kept'
import type { Inquiry } from './useInquiry'
import { labelOf } from './rows'

/** Price labels for the goods that were found. */
export function useLabels({
  t,
  list,
  takesAll,
  renewPrices,
}: Pick<Inquiry, 't' | 'list' | 'takesAll' | 'renewPrices'>) {
  const printing = useLabelPrinting('printSET')
  const template = shallowRef(printSETtemplate.get())
  /** Printer and design are asked for before the first label. */
  const isSetting = ref(false)

  async function getUserPrintSetting() {
    const setting = await call.get<{ printtamp?: string; printtampId?: number } | null>(
      'basicPort',
      'PrintTemplateManagement/GetUserPrint',
    )
    if (setting?.printtampId) template.value ??= { id: setting.printtampId, templateName: setting.printtamp ?? '' }
  }
  if (!template.value) getUserPrintSetting().catch(showError)

  const { pick } = usePicks({
    printtamp([{ id, templateName }]) {
      template.value = { id: id as number, templateName: templateName as string }
      printSETtemplate.set(template.value)
    },
  })

  async function chooseTemplate() {
    try {
      const options = await loadLabelTemplates()
      if (!options.length) return toast(t('noLabelTemplate', '还没有标签模板，请联系总部'))
      await pick({
        key: 'printtamp',
        title: t('chooseTemplate', '选择模板'),
        leftProp: 'templateName',
        options,
        selected: { prop: 'id', value: template.value?.id },
      })
    } catch (error) {
      showError(error)
    }
  }

  /** The most goods whose labels are printed at once. */
  const maxGoods = 500
  const checkedRows = computed(() => list.items.value.filter(({ checked }) => checked))
  /** Prints everything that was found, even rows that weren't scrolled to, except those that the user has unticked. */
  const hasMore = computed(() => takesAll.value && list.hasMore.value)
  return {
    ...printing,
    template,
    isSetting,
    chooseTemplate,
    allcheck: computed({
      get: () => takesAll.value,
      set(checked) {
        takesAll.value = checked
        for (const row of list.items.value) row.checked = checked
      },
    }),
    printText: computed(() => {
      const isWhole = checkedRows.value.length === list.items.value.length
      if (hasMore.value) return isWhole ? t('printAll', '打印全部') : t('printOthers', '打印其余')
      return t(
        'printLabels',
        '打印 {0} 张',
        checkedRows.value.reduce((sum, { printNum }) => sum + printNum, 0),
      )
    }),
    async print() {
      if (!checkedRows.value.length && !hasMore.value) return toast(t('PrintBarCoed07', '请选择需要打印的数据'))
      if (!printing.deviceName.value || !template.value) return void (isSetting.value = true)
      isSetting.value = false
      if (printing.progress.value) return
      try {
        await withLoading(t('LoadingText', '加载中'), async () => {
          // Goods whose labels are printed are no longer ticked.
          const uncheckedCount = list.items.value.length - checkedRows.value.length
          if (hasMore.value) await list.loadAll(uncheckedCount + maxGoods)
          await renewPrices()
        })
      } catch (error) {
        return showError(error)
      }
      if (list.failed.value) return
      const hadMore = hasMore.value
      const rows = checkedRows.value
      if (hadMore) toast(t('mostLabels', '一次最多打印 {0} 种商品', rows.length))
      const labels = rows.map(labelOf)
      const printed = await printing.pickUpOnce(template.value.id, labels)
      // The next tap prints the labels that are missing or still to come. If there are none, it prints these once more.
      if (hadMore || printed.length < rows.length)
        rows.forEach((row, at) => printed.includes(labels[at]) && (row.checked = false))
    },
  }
}
export type Labels = ReturnType<typeof useLabels>

import { computed, ref } from 'vue'
import { call, showError, type Translate } from '@/api'
import { patch } from '@/common'
import { bluetooth, dialogs, toast, withLoading } from '@/platform'
import { hasNetworkLabels, printNetworkLabels, useLabelPrinting } from '@/print'
import { labelRow, type ItemRow } from './items'
import type { LabelItems } from './useLabelItems'
import { labels, useLabelSetting, type Kind } from './useLabelSetting'

/** Prints labels for what is ticked, on the printers that the user has set. */
export function useLabelJob(t: Translate, { selectionArr, renew }: Pick<LabelItems, 'selectionArr' | 'renew'>) {
  const isWorking = ref(false)
  const printing = { barCode: useLabelPrinting('barCode'), pricetag: useLabelPrinting('pricetag') }
  const setting = useLabelSetting(t, printing)
  const { printSetting, isNetworkPrinter } = setting

  /** Why this device can't print on the chosen kind of printer. */
  const unreachable = computed(() => {
    if (isNetworkPrinter.value) return hasNetworkLabels() ? '' : t('noSunmiPlugin', '当前环境不支持商米打印机插件')
    return bluetooth() ? '' : t('noBluetoothHere', '当前设备没有蓝牙打印，请在安装的应用中打开')
  })

  async function freshRows(): Promise<ItemRow[]> {
    try {
      await withLoading(t('loading', '数据加载中...'), renew)
      return selectionArr.value.map(labelRow)
    } catch (error) {
      showError(error)
      return []
    }
  }

  async function pickUpSunmiNetwork(kind: Kind) {
    const { isPriceTag, noIp, ...label } = labels[kind]
    const ip = printSetting[label.ip].trim()
    if (!ip) return toast(t(...noIp))
    const rows = await freshRows()
    if (!rows.length) return
    const log: object[] = []
    try {
      await withLoading(t('Printing', '正在打印中...'), () =>
        printNetworkLabels(rows, {
          ip,
          isPriceTag,
          printed({ item, data: { barcode, productCode, productName } }, printQty) {
            patch(item, { checked: false, isPrinted: true })
            log.push({ barcode, productCode, productName, printQty, type: isPriceTag ? 2 : 1 })
          },
        }),
      )
    } catch (error) {
      return void (await dialogs.alert((error as Error).message || t('PrintFailed', '打印失败')))
    }
    toast(t('PrintComplete', '打印完成'), { icon: 'success' })
    call
      .post('basicPort', 'PrintTemplateManagement/SaveBarcodePrintLog', log)
      .catch((error: Error) => dialogs.alert(error.message))
  }

  async function run(kind: Kind) {
    if (!selectionArr.value.length) return toast(t('PrintBarCoed07', '请选择需要打印的数据'))
    if (!(await setting.isKnown())) return
    if (unreachable.value) return toast(unreachable.value)
    if (isNetworkPrinter.value) return pickUpSunmiNetwork(kind)
    const { noTemplate, ...label } = labels[kind]
    const template = printSetting[label.template]
    if (!template) return toast(t(...noTemplate))
    const rows = await freshRows()
    if (!rows.length) return
    const sent = await printing[kind].pickUpOnce(template, rows)
    // Unticks only the labels that were printed.
    for (const { item } of rows.filter((row) => sent.includes(row))) patch(item, { checked: false, isPrinted: true })
  }

  return {
    ...setting,
    unreachable,
    isWorking,
    progress: computed(() => printing.barCode.progress.value || printing.pricetag.progress.value),
    choosePrinter: (kind: Kind) => printing[kind].choosePrinter(),
    async print(kind: Kind) {
      if (isWorking.value) return
      isWorking.value = true
      await run(kind).finally(() => (isWorking.value = false))
    },
  }
}
export type LabelJob = ReturnType<typeof useLabelJob>

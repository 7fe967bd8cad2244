/*
 * Runs label printing for the ticked goods and keeps the user's printer settings. The settings are
 * loaded once at the start, edited in `printSetting` and stored by `PrintConfirm`; `saved` holds
 * what to return to when the sheet closes. `print` lets one job run at a time and sends it either
 * to a network printer by its IP or to a Bluetooth printer with a chosen template. Both ways renew
 * the rows first and untick what has been printed.
 */
import { computed, reactive, ref, watch } from 'vue'
import { call, showError, type Translate } from '@/api'
import { bluetooth, dialogs, toast, usePage, withLoading } from '@/platform'
import { hasNetworkLabels, loadLabelTemplates, printNetworkLabels, useLabelPrinting } from '@/print'
import { usePicks } from '@/select'
import { printRow, type ItemRow } from './items'
import type { LabelItems } from './useLabelItems'

/** What a user has set for his labels; the back end keeps it. */
const defaults = {
  barcodePrint: '',
  barcodeTemplateName: '',
  barcodeTemplateId: '' as number | '',
  priceTagPrint: '',
  priceTagTemplateName: '',
  priceTagTemplateId: '' as number | '',
  columnPrint: 0,
  /** 0 Bluetooth, 1 in the network. */
  printer_type: 0,
  barcodePrinterIp: '',
  priceTagPrinterIp: '',
  templateType: 0,
}
type Setting = typeof defaults
export type Kind = 'barCode' | 'pricetag'

/** Prints labels for what is ticked, on the printers that the user has set. */
export function useLabelJob(t: Translate, { selectionArr, renew }: Pick<LabelItems, 'selectionArr' | 'renew'>) {
  const { onShow } = usePage()
  const printSetting = reactive<Setting>({ ...defaults })
  const isSetting = ref(false)
  /** What is changed counts once it is saved. */
  let saved: Setting = { ...defaults }
  // Opening the sheet takes a copy, and closing it puts the copy back, which undoes edits that
  // were not saved. `PrintConfirm` replaces the copy before it closes the sheet, so new values
  // survive.
  watch(isSetting, (isOpen) => (isOpen ? (saved = { ...printSetting }) : Object.assign(printSetting, saved)))
  const isWorking = ref(false)
  const printing = { barCode: useLabelPrinting('barCode'), pricetag: useLabelPrinting('pricetag') }
  // `Number` makes a text "1" count like the number 1.
  const isNetworkPrinter = computed(() => Number(printSetting.printer_type) === 1)

  /** The Bluetooth printers are this device's own. */
  const nameBluetooth = () =>
    Object.assign(printSetting, {
      barcodePrint: printing.barCode.deviceName.value || printSetting.barcodePrint,
      priceTagPrint: printing.pricetag.deviceName.value || printSetting.priceTagPrint,
    })
  // Runs again at each show, as the user may return with another printer connected. A device
  // without a name leaves the setting as it is.
  onShow(nameBluetooth)

  // When loading fails, the error is shown and the defaults stay in force.
  async function getUserPrintSetting() {
    try {
      const result = await call.get<Partial<Setting> | null>('basicPort', 'PrintTemplateManagement/GetUserPrint')
      const printer_type = Number(result?.printer_type) || 0
      // Later sources win: first the defaults, then the answer, then the repaired fields. An
      // answer of null is skipped by `Object.assign`. Missing IPs become empty text because they
      // are trimmed later, and a missing `templateType` takes the printer type, so 1 gives 1.
      Object.assign(printSetting, defaults, result, {
        printer_type,
        templateType: Number(result?.templateType ?? printer_type),
        barcodePrinterIp: result?.barcodePrinterIp ?? '',
        priceTagPrinterIp: result?.priceTagPrinterIp ?? '',
      })
      // Has to come after the answer is copied in, or the stored printer names would cover those
      // of this device.
      nameBluetooth()
      saved = { ...printSetting }
    } catch (error) {
      showError(error)
    }
  }
  void getUserPrintSetting()

  // The keys must be the same as those that `chooseTemplate` passes to `pick`, as they decide
  // which pair of fields gets the template. Only the first chosen row counts.
  const { pick } = usePicks({
    barCodeprintTemp: ([{ id, templateName }]) =>
      void Object.assign(printSetting, { barcodeTemplateId: id, barcodeTemplateName: templateName }),
    pricePrintTemp: ([{ id, templateName }]) =>
      void Object.assign(printSetting, { priceTagTemplateId: id, priceTagTemplateName: templateName }),
  })
  async function chooseTemplate(kind: Kind) {
    try {
      const options = await withLoading(t('loading', '数据加载中...'), loadLabelTemplates)
      // An empty list ends here with a hint instead of an empty picker.
      if (!options.length) return toast(t('noLabelTemplate', '还没有价签模板，请联系总部'))
      await pick({
        key: kind === 'barCode' ? 'barCodeprintTemp' : 'pricePrintTemp',
        title: t('chooseTemplate', '选择模板'),
        leftProp: 'templateName',
        options,
      })
    } catch (error) {
      showError(error)
    }
  }

  /** One kind of label is enough, but it needs printer and design. */
  function validatePrintSetting() {
    const { barcodePrinterIp, priceTagPrinterIp, barcodePrint, barcodeTemplateId, priceTagPrint, priceTagTemplateId } =
      printSetting
    // One IP is enough for the network, and spaces alone don't count. No template is asked for on
    // this road.
    if (isNetworkPrinter.value) return !!(barcodePrinterIp.trim() || priceTagPrinterIp.trim())
    const kinds = [
      [barcodePrint, barcodeTemplateId],
      [priceTagPrint, priceTagTemplateId],
    ]
    // At least one pair must be complete, and no printer may lack its design. Printer P1 with
    // template 7 passes if the other pair is empty, but fails if the other names a printer without
    // a template. A design without a printer does no harm beside a complete pair.
    return (
      kinds.some(([printer, design]) => printer && design) && kinds.every(([printer, design]) => !printer || !!design)
    )
  }

  // On failure the sheet stays open with the edits in it, and `saved` keeps its former values.
  async function PrintConfirm() {
    if (!validatePrintSetting()) return toast(t('printTipsApp001', '打印设置必填项未填写完整'))
    try {
      await withLoading(t('saving', '保存中'), () =>
        call.post('basicPort', 'PrintTemplateManagement/SaveUserPrint', { ...printSetting }),
      )
    } catch (error) {
      return showError(error)
    }
    // Must be up to date when the closing sheet copies it back into `printSetting`.
    saved = { ...printSetting }
    isSetting.value = false
    toast(t('printTipsApp002', '打印设置保存成功'))
  }

  /** Why nothing can be printed from here, whatever is set. */
  const unreachable = computed(() => {
    // An empty text means that printing is possible; `run` shows anything else as a message.
    if (isNetworkPrinter.value) return hasNetworkLabels() ? '' : t('noSunmiPlugin', '当前环境不支持商米打印机插件')
    return bluetooth() ? '' : t('noBluetoothHere', '当前设备没有蓝牙打印，请在安装的应用中打开')
  })

  // Errors are shown here and turn into an empty list, so callers need only check the length.
  async function freshRows(): Promise<ItemRow[]> {
    try {
      await withLoading(t('loading', '数据加载中...'), renew)
      // Read after `renew`, so that the rows carry the renewed data.
      return selectionArr.value.map(printRow)
    } catch (error) {
      showError(error)
      return []
    }
  }

  async function pickUpSunmiNetwork(kind: Kind) {
    const isPriceTag = kind === 'pricetag'
    const ip = (isPriceTag ? printSetting.priceTagPrinterIp : printSetting.barcodePrinterIp).trim()
    if (!ip)
      return toast(
        isPriceTag ? t('priceTagPrinterIp', '请先配置价签打印机IP') : t('barcodePrinterIp', '请先配置条码打印机IP'),
      )
    const rows = await freshRows()
    if (!rows.length) return
    const log: object[] = []
    try {
      await withLoading(t('Printing', '正在打印中...'), () =>
        printNetworkLabels(rows, {
          ip,
          isPriceTag,
          // Called back with a printed row: unticks its item and notes it for the log, with type 2
          // for a price tag and 1 for a barcode.
          printed({ item, data: { barcode, productCode, productName } }, printQty) {
            item.checked = false
            log.push({ barcode, productCode, productName, printQty, type: isPriceTag ? 2 : 1 })
          },
        }),
      )
    } catch (error) {
      return void (await dialogs.alert((error as Error).message || t('PrintFailed', '打印失败')))
    }
    toast(t('PrintComplete', '打印完成'), { icon: 'success' })
    // Not awaited, so the job ends without waiting for the log. A failure is reported but leaves
    // the printed labels and their ticks alone.
    call
      .post('basicPort', 'PrintTemplateManagement/SaveBarcodePrintLog', log)
      .catch((error: Error) => dialogs.alert(error.message))
  }

  async function run(kind: Kind) {
    if (!selectionArr.value.length) return toast(t('PrintBarCoed07', '请选择需要打印的数据'))
    if (unreachable.value) return toast(unreachable.value)
    // Branches off before the template check, since the network road works with an IP and not with
    // a template id.
    if (isNetworkPrinter.value) return pickUpSunmiNetwork(kind)
    const template = kind === 'barCode' ? printSetting.barcodeTemplateId : printSetting.priceTagTemplateId
    if (!template)
      return toast(
        kind === 'barCode' ? t('printTipsApp003', '请选择条码打印模板') : t('printTipsApp004', '请选择价签打印模板'),
      )
    const rows = await freshRows()
    if (!rows.length) return
    // The answer is compared by identity below, so it must hold the very row objects that were
    // passed in.
    const sent = await printing[kind].pickUpOnce(template, rows)
    // What has not come out stays ticked.
    for (const { item } of rows.filter((row) => sent.includes(row))) item.checked = false
  }

  return {
    printSetting,
    isSetting,
    isNetworkPrinter,
    unreachable,
    isWorking,
    chooseTemplate,
    PrintConfirm,
    progress: computed(() => printing.barCode.progress.value || printing.pricetag.progress.value),
    choosePrinter: (kind: Kind) => printing[kind].choosePrinter(),
    // Empties printers, templates and IPs but keeps the printer type. Nothing is stored until
    // `PrintConfirm`, and closing the sheet without it brings the values back.
    clearPrintSettingSelections: () =>
      void Object.assign(printSetting, {
        barcodePrint: '',
        priceTagPrint: '',
        barcodeTemplateName: '',
        barcodeTemplateId: '',
        priceTagTemplateName: '',
        priceTagTemplateId: '',
        barcodePrinterIp: '',
        priceTagPrinterIp: '',
      }),
    async print(kind: Kind) {
      if (isWorking.value) return
      isWorking.value = true
      // `finally` frees the lock even if the job throws; otherwise no further label could be
      // printed until the page is opened anew.
      await run(kind).finally(() => (isWorking.value = false))
    },
  }
}
export type LabelJob = ReturnType<typeof useLabelJob>

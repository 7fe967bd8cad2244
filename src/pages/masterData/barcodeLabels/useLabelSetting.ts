import { computed, reactive, ref, watch } from 'vue'
import { call, showError, type Text, type Translate } from '@/api'
import { orNothing } from '@/changes'
import { loadOnce, patch } from '@/common'
import { toast, usePage, withLoading } from '@/platform'
import { isAddress, loadLabelTemplates, type useLabelPrinting } from '@/print'
import { usePicks } from '@/select'

/** The initial values of the user's label settings, which the back end stores. */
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

/** What differs between the two kinds of labels: the names of their settings, and the messages when a setting is missing. */
interface Label {
  ip: 'barcodePrinterIp' | 'priceTagPrinterIp'
  noIp: Text
  template: 'barcodeTemplateId' | 'priceTagTemplateId'
  noTemplate: Text
  pickKey: 'barCodeprintTemp' | 'pricePrintTemp'
  isPriceTag: boolean
}
export const labels: Record<Kind, Label> = {
  barCode: {
    ip: 'barcodePrinterIp',
    noIp: ['barcodePrinterIp', '请先配置条码打印机IP'],
    template: 'barcodeTemplateId',
    noTemplate: ['printTipsApp003', '请选择条码打印模板'],
    pickKey: 'barCodeprintTemp',
    isPriceTag: false,
  },
  pricetag: {
    ip: 'priceTagPrinterIp',
    noIp: ['priceTagPrinterIp', '请先配置价签打印机IP'],
    template: 'priceTagTemplateId',
    noTemplate: ['printTipsApp004', '请选择价签打印模板'],
    pickKey: 'pricePrintTemp',
    isPriceTag: true,
  },
}

/** On which printers the user wants labels, and in which design. */
export function useLabelSetting(t: Translate, printers: Record<Kind, ReturnType<typeof useLabelPrinting>>) {
  const { onShow } = usePage()
  const printSetting = reactive<Setting>({ ...defaults })
  const isSetting = ref(false)
  /** The settings as last saved. Changes that aren't saved are undone when the sheet closes. */
  let savedSetting: Setting = { ...defaults }
  watch(isSetting, (isOpen) => (isOpen ? (savedSetting = { ...printSetting }) : patch(printSetting, savedSetting)))
  const isNetworkPrinter = computed(() => Number(printSetting.printer_type) === 1)

  /** Shows the Bluetooth printers that were chosen on this device, if there are any. */
  const nameBluetooth = () =>
    patch(printSetting, {
      barcodePrint: printers.barCode.deviceName.value || printSetting.barcodePrint,
      priceTagPrint: printers.pricetag.deviceName.value || printSetting.priceTagPrint,
    })
  onShow(nameBluetooth)

  /** Settings that failed to load must not be overwritten with empty ones. A user who may not read them starts with the defaults. */
  const getUserPrintSetting = loadOnce(async () => {
    const result = await orNothing(
      call.get<Partial<Setting> | null>('basicPort', 'PrintTemplateManagement/GetUserPrint'),
      showError,
    )
    const printer_type = Number(result?.printer_type) || 0
    Object.assign(printSetting, defaults, result, {
      printer_type,
      templateType: Number(result?.templateType ?? printer_type),
      barcodePrinterIp: result?.barcodePrinterIp ?? '',
      priceTagPrinterIp: result?.priceTagPrinterIp ?? '',
    })
    nameBluetooth()
    savedSetting = { ...printSetting }
  })
  getUserPrintSetting().catch(showError)
  const isKnown = () => withLoading(t('loading', '数据加载中...'), getUserPrintSetting).then(() => true, showError)

  const { pick } = usePicks({
    barCodeprintTemp: ([{ id, templateName }]) =>
      void Object.assign(printSetting, { barcodeTemplateId: id, barcodeTemplateName: templateName }),
    pricePrintTemp: ([{ id, templateName }]) =>
      void Object.assign(printSetting, { priceTagTemplateId: id, priceTagTemplateName: templateName }),
  })
  async function chooseTemplate(kind: Kind) {
    try {
      const options = await withLoading(t('loading', '数据加载中...'), loadLabelTemplates)
      if (!options.length) return toast(t('noLabelTemplate', '还没有标签模板，请联系总部'))
      await pick({
        key: labels[kind].pickKey,
        title: t('chooseTemplate', '选择模板'),
        leftProp: 'templateName',
        options,
      })
    } catch (error) {
      showError(error)
    }
  }

  /** Whether the settings are complete. One kind of label is enough, but it needs both a printer and a design. */
  function validatePrintSetting() {
    const { barcodePrinterIp, priceTagPrinterIp, barcodePrint, barcodeTemplateId, priceTagPrint, priceTagTemplateId } =
      printSetting
    if (isNetworkPrinter.value) return !!(barcodePrinterIp.trim() || priceTagPrinterIp.trim())
    // For the other kind of label, a printer without a design is allowed, because printing asks for what is missing.
    return !!((barcodePrint && barcodeTemplateId) || (priceTagPrint && priceTagTemplateId))
  }

  async function PrintConfirm() {
    if (!validatePrintSetting()) return toast(t('printTipsApp001', '打印设置必填项未填写完整'))
    const { barcodePrinterIp, priceTagPrinterIp } = printSetting
    if (isNetworkPrinter.value && [barcodePrinterIp, priceTagPrinterIp].some((ip) => ip.trim() && !isAddress(ip)))
      return toast(t('noSuchAddress', '地址不正确，请填写 192.168.1.20 这样的IP'))
    try {
      await withLoading(t('saving', '保存中'), () =>
        call.post('basicPort', 'PrintTemplateManagement/SaveUserPrint', { ...printSetting }),
      )
    } catch (error) {
      return showError(error)
    }
    savedSetting = { ...printSetting }
    isSetting.value = false
    toast(t('printTipsApp002', '打印设置保存成功'))
  }

  return {
    printSetting,
    isSetting,
    /** Opens the sheet only once the settings are loaded. Otherwise they could replace what the user has typed. */
    async openSetting() {
      if (await isKnown()) isSetting.value = true
    },
    isKnown,
    isNetworkPrinter,
    chooseTemplate,
    PrintConfirm,
    clearPrintSettingSelections: () =>
      void patch(printSetting, {
        barcodePrint: '',
        priceTagPrint: '',
        barcodeTemplateName: '',
        barcodeTemplateId: '',
        priceTagTemplateName: '',
        priceTagTemplateId: '',
        barcodePrinterIp: '',
        priceTagPrinterIp: '',
      }),
  }
}

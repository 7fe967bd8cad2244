import { computed, ref } from 'vue'
import { call, showError, useTexts } from '@/api'
import { dialogs, events, toast, usePage, withLoading } from '@/platform'
import { kept, state } from '@/store'
import { keepPrintConfig, loadPrintConfigs, type PrintConfig } from '../printConfig'
import { needsPrinterIp, PRINTER_TYPES } from '../printerTypes'
import { loadReceiptTemplates } from '../receiptTemplates'
import { emptyConfig, saveBody } from './saveBody'
import { useVisit } from './useVisit'

type PrinterType = (typeof PRINTER_TYPES)[number]

/** The user's print settings: loaded, changed, and saved as a whole. */
export function usePrintSetting(ofTill: boolean) {
  const { onLeave } = usePage()
  const { visit, ofVisit } = useVisit()
  const t = useTexts('HomePageAPP')
  const config = ref(emptyConfig())
  const saved = ref(JSON.stringify(config.value))
  const isModified = computed(() => JSON.stringify(config.value) !== saved.value)
  const searching = <T>(work: () => Promise<T>) => withLoading(`${t('Searching', '查询中')}...`, work)

  function take(found: PrintConfig) {
    const type = PRINTER_TYPES.find(({ code }) => code === Number(found.printerType))
    config.value = {
      ...emptyConfig(),
      ...found,
      printerTypeName: type ? t(type.key, type.label) : found.printerTypeName,
      printTicketEnabled: !!found.printTicketEnabled,
    }
    saved.value = JSON.stringify(config.value)
  }

  async function load() {
    const [found] = await searching(loadPrintConfigs)
    if (!found) return
    take(found)
    keepPrintConfig(found)
  }

  /** Another kind of printer has other printers and other templates. */
  async function chooseType({ code, label }: PrinterType) {
    Object.assign(config.value, {
      printerType: code,
      printerTypeName: label,
      ticketTemplateId: 0,
      ticketTemplateName: '',
      printerCode: '',
      printerName: '',
    })
    try {
      const usual = (await searching(() => loadReceiptTemplates(code))).filter(({ isDefault }) => isDefault).pop()
      if (usual) Object.assign(config.value, { ticketTemplateId: usual.id, ticketTemplateName: usual.templateName })
    } catch (error) {
      showError(error)
    }
  }

  async function comfirm() {
    if (!isModified.value) return
    const { printerType, posIp } = config.value
    if (needsPrinterIp(printerType) && !posIp) return toast(t('EnterPrinterIPAddress', '请输入打印机ip'))
    try {
      await withLoading(t('SaveInProgress', '正在保存'), async () => {
        // A record that is there by now must not be made a second time.
        if (!config.value.id) config.value = { ...(await loadPrintConfigs())[0], ...config.value }
        await call.post(
          'retailPort',
          'SdPosConfig/Creates',
          saveBody(config.value, kept.USER_INFO.get()?.groupId, ofTill),
        )
        saved.value = JSON.stringify(config.value)
        // The next bill prints by what was saved.
        keepPrintConfig({ ...config.value })
        if (ofTill) state.getInfo = { ...config.value }
      })
      toast(t('SaveSuccess', '保存成功'), { icon: 'success' })
    } catch (error) {
      showError(error)
    }
  }

  events.on(
    'selectPrinter',
    ofVisit(({ name, deviceId }) => Object.assign(config.value, { printerName: name, printerCode: deviceId })),
  )
  events.on(
    'printTemplate',
    ofVisit(
      ({ id, templateName }) =>
        templateName && Object.assign(config.value, { ticketTemplateId: id, ticketTemplateName: templateName }),
    ),
  )
  onLeave(() => !isModified.value || dialogs.discard(t('UnsavedDataExit', '数据未保存,是否退出')))
  return { t, config, isModified, load, chooseType, comfirm, visit }
}

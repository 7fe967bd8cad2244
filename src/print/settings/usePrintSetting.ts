import { computed } from 'vue'
import { call, showError, useTexts } from '@/api'
import { events, withLoading } from '@/platform'
import { useRecord, type RecordRow } from '@/records'
import { kept, state as shared, type PrintConfig } from '@/store'
import { keepPrintConfig, loadPrintConfigs } from '../printConfig'
import { printerChoices } from '../printerTypes'
import { loadReceiptTemplates } from '../receiptTemplates'
import { addressRow } from './addressRow'
import { emptyConfig, saveBody } from './saveBody'
import { useVisit } from './useVisit'

type PrinterType = (typeof printerChoices)[number]

const rows: RecordRow<PrintConfig>[] = [
  { kind: 'text', label: ['printMethod', '打印方式'], field: 'printerTypeName' },
  addressRow('posIp', ({ printerType }) => Number(printerType)),
  { kind: 'text', label: ['bluetoothPrinter', '蓝牙打印机'], field: 'printerName' },
  { kind: 'text', label: ['PrintTemplate', '打印模板'], field: 'ticketTemplateName' },
  { kind: 'text', label: ['copies', '打印份数'], field: 'ticketPrintingNumber' },
  { kind: 'switch', label: ['printAtSettling', '结算时打印'], field: 'printTicketEnabled' },
]

/** The user's print settings: one record, which the first save creates. */
export function usePrintSetting(ofTill: boolean) {
  const { visit, ofVisit } = useVisit()
  const t = useTexts('HomePageAPP')

  async function load() {
    const [savedConfig] = await loadPrintConfigs()
    if (!savedConfig) return emptyConfig()
    keepPrintConfig(savedConfig)
    // The same user may have changed the settings on another device.
    if (ofTill) shared.getInfo = savedConfig
    const type = printerChoices.find(({ code }) => code === Number(savedConfig.printerType))
    return {
      ...emptyConfig(),
      ...savedConfig,
      printerTypeName: type ? t(type.key, type.label) : savedConfig.printerTypeName,
      printTicketEnabled: !!savedConfig.printTicketEnabled,
    }
  }

  async function update(config: PrintConfig) {
    await call.post('retailPort', 'SdPosConfig/Creates', saveBody(config, kept.USER_INFO.get()?.groupId, ofTill))
    // The next bill is printed with the saved settings.
    keepPrintConfig({ ...config })
    if (ofTill) shared.getInfo = { ...config }
  }

  const { form, state, ...record } = useRecord<PrintConfig>({
    id: 1,
    about: 'address',
    blank: emptyConfig,
    load,
    update,
    rows,
    t,
  })

  /** Another kind of printer has other printers and other templates. */
  async function chooseType({ code, label }: PrinterType) {
    const templates = await withLoading(`${t('Searching', '查询中')}...`, () => loadReceiptTemplates(code)).catch(
      (error) => {
        showError(error)
        return []
      },
    )
    const defaultTemplate = templates.filter(({ isDefault }) => isDefault).pop()
    form.change({
      printerType: code,
      printerTypeName: label,
      ticketTemplateId: defaultTemplate?.id ?? 0,
      ticketTemplateName: defaultTemplate?.templateName ?? '',
      printerCode: '',
      printerName: '',
    })
  }

  events.on(
    'selectPrinter',
    ofVisit(({ name, deviceId }) => form.change({ printerName: name, printerCode: deviceId })),
  )
  events.on(
    'printTemplate',
    ofVisit(
      ({ id, templateName }) => templateName && form.change({ ticketTemplateId: id, ticketTemplateName: templateName }),
    ),
  )
  return {
    t,
    form,
    state,
    config: computed(() => form.record),
    load: record.load,
    chooseType,
    comfirm: () => record.save(),
    visit,
  }
}

import { computed, ref, watch } from 'vue'
import { call, ServerError, showError } from '@/api'
import { events, usePage, withLoading } from '@/platform'
import { POSCounterPrintList, useTillTexts } from '@/pos/counter'
import {
  addressRow,
  bluetoothPage,
  counterPrinterChoices,
  loadReceiptTemplates,
  printerTypeName,
  printerTypes,
  useVisit,
  type CounterPrintItem,
  type ReceiptTemplate,
} from '@/print'
import { useRecord, type RecordRow } from '@/records'

/** The printers that can make each kind of paper: labels, kitchen tickets, receipts of ordered food, lists of takings. */
const isPrinterFor: Record<number, (code: number) => boolean> = {
  0: (code) => code === 11,
  1: (code) => code === 8 || code === 10,
  2: (code) => code > 2 && code < 11,
  20: (code) => code < 11,
}

const rows: RecordRow<CounterPrintItem>[] = [
  { kind: 'text', label: ['printMethod', '打印方式'], field: 'appPrintTypeName' },
  addressRow('appPrintPort', ({ appPrintType = 0 }) => appPrintType),
  { kind: 'text', label: ['bluetoothPrinter', '蓝牙打印机'], field: 'appPrint' },
  { kind: 'text', label: ['PrintTemplate', '打印模板'], field: 'appTemplateName' },
  { kind: 'text', label: ['copies', '打印份数'], field: 'printCount' },
]

/** The printer and the settings for one kind of paper of this counter. */
export function useCounterItem() {
  const { visit, ofVisit } = useVisit()
  const { rename } = usePage()
  const t = useTillTexts()
  const templates = ref<ReceiptTemplate[]>([])

  async function load(id: number): Promise<CounterPrintItem> {
    const found = (await POSCounterPrintList.load()).find((one) => one.id === id)
    if (!found) throw new ServerError(t('counterPaperGone', '这项打印已不存在'))
    const { appPrintType = 0, appPcTemplateName, appTemplateName } = found
    return {
      ...found,
      appPrintTypeName: printerTypeName(appPrintType),
      appTemplateName: (appPrintType === printerTypes.service && appPcTemplateName) || appTemplateName,
    }
  }

  async function update(item: CounterPrintItem) {
    // The service says by which number it knows the item from now on.
    const sent = { ...item, printTypeArr: printTypeArr.value }
    const id = (await call.post<number>('basicPort', 'SdCounter/UpdateCounterPrintItem', sent)) || item.id
    // The next ticket follows the saved settings, whether or not the list can be loaded.
    POSCounterPrintList.change((all) => all.map((other) => (other.id === item.id ? { ...item, id } : other)))
    if (id === item.id) return
    record.id.value = id
    rename({ id })
  }

  const { form, state, ...record } = useRecord<CounterPrintItem>({
    blank: () => ({ id: 0, templateType: -1 }),
    load,
    update,
    rows,
    t,
  })
  const item = computed(() => form.record)
  const printTypeArr = computed(() =>
    counterPrinterChoices.filter(({ code }) => isPrinterFor[item.value.templateType]?.(code)),
  )
  /** Receipts have designs to choose from. Kitchen tickets and labels each have a fixed one. */
  const hasChoice = computed(() => [2, 20].includes(item.value.templateType))

  watch(state, async (now) => {
    const { appPrintType } = item.value
    if (now !== 'ready' || !hasChoice.value || !appPrintType) return
    const found = await loadReceiptTemplates(appPrintType).catch(() => [])
    // Another type may have been chosen meanwhile.
    if (item.value.appPrintType === appPrintType) templates.value = found
  })

  const asTemplate = (printerType: number, { id = 0, templateName = '' }: Partial<ReceiptTemplate> = {}) => ({
    appTemplateId: id,
    appTemplateName: templateName,
    // `load` reads the name of a design for a PC from here.
    ...(printerType === printerTypes.service && { appPcTemplateName: templateName }),
  })

  async function chooseType(code: number) {
    const type = { appPrintType: code, appPrintTypeName: printerTypeName(code) }
    if (!hasChoice.value) return form.change(type)
    templates.value = await withLoading(t('Searching', '查询中'), () => loadReceiptTemplates(code)).catch((error) => {
      showError(error)
      return []
    })
    form.change({
      ...type,
      ...asTemplate(
        code,
        templates.value.find(({ isDefault }) => isDefault),
      ),
    })
  }

  events.on(
    'selectPrinter',
    ofVisit(({ name, deviceId }) => form.change({ appPrint: name, appPrintCode: deviceId })),
  )
  return {
    t,
    form,
    state,
    item,
    templates,
    printTypeArr,
    hasChoice,
    load: record.load,
    chooseType,
    chooseTemplate: (id: number) =>
      form.change(
        asTemplate(
          item.value.appPrintType ?? 0,
          templates.value.find((template) => template.id === id),
        ),
      ),
    choosePrinter: () => visit(bluetoothPage),
    save: record.save,
  }
}

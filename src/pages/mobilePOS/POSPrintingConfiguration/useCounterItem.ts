/*
 * Edits how one kind of paper is printed at a counter: the printer type, the design and the
 * Bluetooth device. `load` copies the entry from the shared list in `POSCenter` into a draft and
 * keeps its JSON text; while the draft differs from that text, leaving the page has to be
 * confirmed. The printer type decides which designs can be had, so a type is chosen before a
 * design. `save` sends the draft and then brings the shared list up to date.
 */
import { computed, ref } from 'vue'
import { call, showError } from '@/api'
import { dialogs, events, toast, usePage, withLoading } from '@/platform'
import { loadCounterItems, POSCenter, useTillTexts } from '@/pos'
import {
  bluetoothPage,
  COUNTER_PRINTER_TYPES,
  loadReceiptTemplates,
  needsPrinterIp,
  printerTypeName,
  printServiceType,
  useVisit,
  type CounterPrintItem,
  type ReceiptTemplate,
} from '@/print'

/** The printers that can make each kind of paper: labels, kitchen tickets, receipts of ordered food, lists of takings. */
const offered: Record<number, (code: number) => boolean> = {
  0: (code) => code === 11,
  1: (code) => code === 8 || code === 10,
  // Both bounds are left out: 3 to 10 pass, 2 and 11 don't.
  2: (code) => code > 2 && code < 11,
  20: (code) => code < 11,
}

/**
 * The type -1 is no key of `offered`, so there are no printers and no designs to choose from until
 * `load` has filled the item.
 */
const emptyItem = (): CounterPrintItem => ({ id: 0, templateType: -1 })

/** Where one kind of paper of this counter comes out, and how. */
export function useCounterItem() {
  const { query, onLeave } = usePage()
  const { visit, ofVisit } = useVisit()
  const t = useTillTexts()
  const item = ref(emptyItem())
  const saved = ref('')
  const isModified = computed(() => JSON.stringify(item.value) !== saved.value)
  const templates = ref<ReceiptTemplate[]>([])
  const printTypeArr = computed(() =>
    COUNTER_PRINTER_TYPES.filter(({ code }) => offered[item.value.templateType]?.(code)),
  )
  /** Receipts have designs to choose from. A kitchen's or a label's is drawn for it alone. */
  const hasChoice = computed(() => [2, 20].includes(item.value.templateType))

  async function load() {
    if (!POSCenter.POSCounterPrintList) await loadCounterItems()
    const found = POSCenter.POSCounterPrintList?.find(({ id }) => id === query.number('id'))
    if (!found) throw new Error(t('counterPaperGone', '这项打印已不存在'))
    const { appPrintType = 0, appPcTemplateName, appTemplateName } = found
    // A copy, so that edits stay out of the shared list until they are saved. The page shows one
    // template name, whichever of the two fields it comes from.
    item.value = {
      ...found,
      appPrintTypeName: printerTypeName(appPrintType),
      appTemplateName: appPrintType === printServiceType ? appPcTemplateName : appTemplateName,
    }
    // Taken after the names are filled in, or the page would count as modified at once.
    saved.value = JSON.stringify(item.value)
    if (hasChoice.value && appPrintType) templates.value = await loadReceiptTemplates(appPrintType).catch(() => [])
  }

  async function chooseType(code: number) {
    Object.assign(item.value, { appPrintType: code, appPrintTypeName: printerTypeName(code) })
    if (!hasChoice.value) return
    // A design belongs to its printer type, so the old one goes before the new list is asked for.
    // If none of the new ones is marked as default, the id stays 0.
    Object.assign(item.value, { appTemplateId: 0, appTemplateName: '' })
    try {
      templates.value = await withLoading(t('Searching', '查询中'), () => loadReceiptTemplates(code))
      const usual = templates.value.find(({ isDefault }) => isDefault)
      if (usual) chooseTemplate(usual.id)
    } catch (error) {
      showError(error)
    }
  }

  const chooseTemplate = (id: number) =>
    void Object.assign(item.value, {
      appTemplateId: id,
      appTemplateName: templates.value.find((template) => template.id === id)?.templateName,
    })

  async function save() {
    if (needsPrinterIp(item.value.appPrintType) && !item.value.appPrintPort)
      return toast(t('EnterPrinterIPAddress', '请输入打印机ip'))
    try {
      await withLoading(t('Saving', '正在保存'), async () => {
        item.value.id = await call.post<number>('basicPort', 'SdCounter/UpdateCounterPrintItem', item.value)
        saved.value = JSON.stringify(item.value)
        // Held from before the reload: if that fails, this entry is replaced in it. Without a list
        // the result is `null`, which makes the next `load` fetch one.
        const known = POSCenter.POSCounterPrintList
        // The next ticket goes by what was saved, whether or not the list comes.
        await loadCounterItems().catch(
          () =>
            void (POSCenter.POSCounterPrintList =
              known?.map((other) => (other.id === item.value.id ? item.value : other)) ?? null),
        )
      })
      toast(t('SaveSuccess', '保存成功'), { icon: 'success' })
    } catch (error) {
      showError(error)
    }
  }

  events.on(
    'selectPrinter',
    ofVisit(({ name, deviceId }) => Object.assign(item.value, { appPrint: name, appPrintCode: deviceId })),
  )
  const choosePrinter = () => visit(bluetoothPage)

  onLeave(() => !isModified.value || dialogs.discard())
  return {
    t,
    item,
    isModified,
    templates,
    printTypeArr,
    hasChoice,
    load,
    chooseType,
    chooseTemplate,
    choosePrinter,
    save,
  }
}

import { call, showError, useTexts, type ServicePrefix } from '@/api'
import { toast, withLoading } from '@/platform'
import { kept } from '@/store'
import { getPrintConfig } from './printConfig'
import { printerTypes } from './printerTypes'
import type { PrintRecord, TemplatePlugin } from './template/columns'
import { SET_NEW_PRINT_CONTENT } from './template/relayout'
import { TEMPLATE_RENDER, type RenderOptions } from './template/render'

interface PrintTemplate {
  templateFileId: number
  isDefault?: boolean
}

export interface BillToPrint extends RenderOptions {
  /** Whether the user may print this kind of bill. */
  allowed: boolean
  /** The bill has unsaved changes. The user has to save them first, since the stored lines are printed. */
  isModified: boolean
  /** The call that lists the templates: "InvMoveInoutManagement/Print". */
  template: string
  service?: ServicePrefix
  /** Loads the bill's values for its template, in parallel with the template itself. */
  record: () => Promise<{ record: PrintRecord; plugin?: TemplatePlugin }>
}

/** The default template's text with the bill's values; undefined if the retailer has no template. */
async function load({ template, service = 'inventoryPort', record }: BillToPrint) {
  const templates = (await call.post<PrintTemplate[] | null>(service, template, { ouId: kept.ouId.get() })) ?? []
  const chosenTemplate = templates.find(({ isDefault }) => isDefault) ?? templates[0]
  if (!chosenTemplate) return undefined
  const [bill, file] = await Promise.all([
    record(),
    call.get<{ content?: string } | null>('basicPort', 'PrintTemplateManagement/GetTemplateFileById', {
      id: chosenTemplate.templateFileId,
    }),
  ])
  return file?.content ? { ...bill, content: file.content } : undefined
}

/**
 * Prints a bill with the template that the retailer designed for it. Returns false if nothing was sent; the user has
 * been told why.
 */
export async function printBill(bill: BillToPrint): Promise<boolean> {
  const t = useTexts('ShopTools')
  try {
    if (!bill.allowed) return say(t('NoPrintingPermission', '无打印权限！'))
    if (bill.isModified) return say(t('pleaseSaveFirst', '请先保存!'))
    const { printerType } = await getPrintConfig()
    if (Number(printerType) !== printerTypes.service)
      return say(t('billsNeedPc', '单据只能由电脑打印：打印设置选“C-lodop打印”，小票也会改由它打印'))
    const found = await withLoading('加载中', () => load(bill))
    if (!found) return say(t('printTips2', '未获取到打印模板, 请前往中台打印模板页面维护!'))
    await TEMPLATE_RENDER(SET_NEW_PRINT_CONTENT(found.content, found.record), found.record, found.plugin, bill)
    return true
  } catch (error) {
    showError(error)
    return false
  }
}

function say(text: string) {
  toast(text)
  return false
}

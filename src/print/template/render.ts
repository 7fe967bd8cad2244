import { GET_CURRENT_DATE } from '@/common'
import { dialogs, wording } from '@/platform'
import { kept, state } from '@/store'
import { addressFault, serviceAddress } from '../address'
import { wsHostURI } from '../kept'
import { askForSettings } from '../printConfig'
import { getCLodop } from '../service/getCLodop'
import type { ReturnHandler } from '../service/Connection'
import { TEAMPLATE_BUILD } from './build'
import type { PrintRecord, TemplatePlugin } from './columns'
import { templateFaults } from './faults'
import { readTemplate } from './statements'

export interface RenderOptions {
  landscape?: boolean
  /** Each of several bills begins on a new page. */
  isBatch?: boolean
  /** Shows the paper first. */
  preview?: boolean
  /** Called with the print service's answer: a number above 0 once something was printed. */
  answered?: ReturnHandler
  /** Called with the number of printed copies, once the service has confirmed them. */
  printed?: (copies: number) => unknown
}

const reported = new Set<string>()

/**
 * Tells the shop of a template's faults, once each. The paper is printed all the same, since a shop can't correct a
 * template.
 */
function tellFaults({ commands, fields }: ReturnType<typeof templateFaults>) {
  const named = (what: string, names: string[]) => (names.length ? `\n${wording.value(what)}：${names.join('、')}` : '')
  const text = named('不允许的指令', commands) + named('单据没有的字段', fields)
  if (!text || reported.has(text)) return
  reported.add(text)
  void dialogs.alert({
    title: '提示',
    content: ['templateFaults', '打印模板中有些内容无法打印，其余照常打印。请在中台打印模板页面修改。{0}', text],
  })
}

/** Only the service's answer says whether a job that was sent has been printed. */
const tellUnprinted: ReturnHandler = (_task, value) => {
  if (value !== false && value !== '0') return
  void dialogs.alert({ title: '提示', content: '打印服务没有打印这张单据\n请检查打印电脑上的打印机，然后重新打印' })
}

/**
 * Prints bills with their template on the PC named in the print settings. If it can't, it throws after telling the user
 * why.
 */
export async function TEMPLATE_RENDER(
  template: string,
  printData: PrintRecord | PrintRecord[],
  plugin: TemplatePlugin = {},
  { landscape = false, isBatch = false, preview = false, answered = tellUnprinted, printed }: RenderOptions = {},
): Promise<string> {
  const { posIp } = state.printConfig!
  wsHostURI.set(serviceAddress(posIp ?? ''))
  if (!posIp) return askForSettings('未获取到电脑IP，请前往打印设置页面配置!')
  const fault = addressFault(posIp)
  if (fault) return askForSettings(fault)

  const onAnswer: ReturnHandler = (task, value) => {
    answered(task, value)
    if (Number(value) > 0) printed?.(Number(value))
  }

  const client = getCLodop()
  const parsed = readTemplate(template)
  const withPrintInfo = (record: PrintRecord) => ({
    ...record,
    printer: kept.userName.get(),
    printTime: GET_CURRENT_DATE(),
  })
  if (Array.isArray(printData)) {
    const records = printData.map(withPrintInfo)
    let offset = 0
    records.forEach((record: PrintRecord, index) => {
      offset += Number(record.templateHeight ?? 0)
      if (index && isBatch) client.NewPageA()
      TEAMPLATE_BUILD(client, records, offset, parsed.statements, plugin, index, isBatch)
    })
  } else TEAMPLATE_BUILD(client, withPrintInfo(printData), 0, parsed.statements, plugin)

  if (landscape) client.SET_PRINT_PAGESIZE(2, 0, 0, '')
  const task = preview ? client.PREVIEW() : client.PRINT(onAnswer)
  tellFaults(templateFaults(parsed, withPrintInfo([printData].flat()[0] ?? {}), plugin))
  return task
}

import { refuse, service, type Fields } from '../../service'
import { labelTemplates, printedLabels, templateText } from '../../world/printTemplates'

export default service({
  GetTemplateFileById: ({ input }) => ({ id: Number(input.id), content: templateText(Number(input.id)) ?? refuse('打印模板文件不存在') }),
  GetTemplateListByUrl: ({ input }) => (input.url === 'printBarCodeTemplate' ? labelTemplates : []),
  /** Nobody has changed his settings yet. */
  GetUserPrint: () => ({ printSET: '', printtamp: labelTemplates[0].templateName, printtampId: labelTemplates[0].id }),
  SaveBarcodePrintLog({ body, world }) {
    printedLabels(world).push(...(body as Fields[]))
    return true
  },
})

import { refuse, service } from '../../service'
import { templateText } from '../../world/printTemplates'

export default service({
  GetTemplateFileById: ({ input }) => ({ id: Number(input.id), content: templateText(Number(input.id)) ?? refuse('打印模板文件不存在') }),
})

import { among, fitting, from, like, newestFirst, until } from '../../engine/list'
import { paged, refuse, service, type Fields, type Request } from '../../service'
import { labelTemplates, printedLabels, templateText } from '../../world/printTemplates'

/** All users have their own printers and designs. */
const printSettings = ({ world, user }: Request) =>
  world.keep(`userPrint.${user.userId}`, (): Fields => ({
    printSET: '',
    printtamp: labelTemplates[0].templateName,
    printtampId: labelTemplates[0].id,
  }))

export default service('everybody', {
  GetTemplateFileById: ({ input }) => ({
    id: Number(input.id),
    content: templateText(Number(input.id)) ?? refuse('打印模板文件不存在'),
  }),
  GetTemplateListByUrl: ({ input }) => (input.url === 'printBarCodeTemplate' ? labelTemplates : []),
  GetUserPrint: printSettings,
  SaveUserPrint(request) {
    Object.assign(printSettings(request), request.body)
  },
  GetBarcodePrintLog: ({ input, world }) =>
    paged(
      newestFirst(
        fitting(printedLabels(world), input, {
          type: among('type'),
          barcode: like('barcode'),
          productKey: like('productCode', 'productName'),
          createStartTime: from('createdTime'),
          createEndTime: until('createdTime'),
        }) as (Fields & { createdTime: string })[],
      ),
      input,
    ),
  SaveBarcodePrintLog({ body, world, user }) {
    const log = printedLabels(world)
    log.push(
      ...(body as Fields[]).map((row, index) => ({
        ...row,
        id: log.length + index + 1,
        createdTime: new Date().toISOString(),
        creater: user.userName,
      })),
    )
    return true
  },
})

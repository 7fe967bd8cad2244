import { paged, refuse, service, type Fields } from '../../service'
import { season } from '../../till/goodsList'
import { counterPrintItems, receiptDesigns } from '../../till/papers'
import { receiptText } from '../../world/printTemplates'
import { counters } from '../../till/tills'

export default service({
  GetRetailCounters: ({ input, world }) =>
    paged(
      counters(world).filter((counter) => counter.shopID === Number(input.shopID)),
      { ...input, maxResultCount: 999 },
    ),
  GetCounterPrintList: ({ input, world }) => counterPrintItems(world, Number(input.counterId)),
  UpdateCounterPrintItem({ body, world }) {
    const sent = body as Fields
    const item =
      counterPrintItems(world, Math.floor(sent.id / 10)).find(({ id }) => id === sent.id) ?? refuse('打印设置不存在')
    Object.assign(item, sent, receiptDesigns[sent.appTemplateId], { appPcContext: receiptText() })
    return item.id
  },
  GetPosCustomPropertyValues: () => ({
    propertyName: season.propertyName,
    items: season.values.map(({ code, name }) => ({
      propertyId: season.propertyId,
      propertyValueCode: code,
      propertyValueName: name,
    })),
  }),
  UpdateCounterTermno: () => true,
})

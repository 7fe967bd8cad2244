import { paged, refuse, service, type Fields, type Asking } from '../../service'
import { among, fitting, like } from '../../engine/list'
import { season } from '../../till/goodsList'
import { counterPrintItems, receiptDesigns } from '../../till/papers'
import { receiptText } from '../../world/printTemplates'
import { counters, numberAtGateway, numberedCounters } from '../../till/tills'
import { atTill } from '../../till/access'

/** The counter that a request names, directly or by a printer's settings, which have ids made from the counter's. */
const countersAsked = ({ input, world }: Asking) =>
  counters(world).filter(({ id }) => [Number(input.id), Math.floor(Number(input.id) / 10)].includes(id))

export default service(atTill(countersAsked), {
  GetRetailCounters: ({ input, world }) =>
    paged(fitting(counters(world), input, { shopID: among('shopID'), searchKey: like('counterCode', 'counterName') }), {
      ...input,
      maxResultCount: 999,
    }),
  GetCounterPrintList: ({ input, world }) => counterPrintItems(world, Number(input.counterId)),
  UpdateCounterPrintItem({ body, world }) {
    const sentItem = body as Fields
    const item =
      counterPrintItems(world, Math.floor(sentItem.id / 10)).find(({ id }) => id === sentItem.id) ??
      refuse('打印设置不存在')
    Object.assign(item, sentItem, receiptDesigns[sentItem.appTemplateId], { appPcContext: receiptText() })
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
  UpdateCounterTermno({ input, world }) {
    if (input.terminalNo !== numberAtGateway(input.id)) refuse('终端号不属于这个收银台')
    numberedCounters(world).add(Number(input.id))
    return true
  },
})

import { fitting, like } from '../../engine/list'
import { paged, refuse, service, type Request } from '../../service'
import { goods } from '../../world/goods'

/** Of a contact: 1 is a logistics company, 2 delivers goods. */
function contacts(world: Request['world']) {
  const suppliers = new Map(goods(world).skus.map((sku) => [sku.supplierId, sku.supplierName]))
  return [
    { id: 801, contactName: '迅达物流', contactWorkPropertyId: 1 },
    { id: 802, contactName: '同城快运', contactWorkPropertyId: 1 },
    ...[...suppliers].map(([id, contactName]) => ({ id, contactName, contactWorkPropertyId: 2 })),
  ].map((contact) => ({ ...contact, contactCode: `GY${contact.id}`, status: 1 }))
}

export default service({
  GetSupplierPage({ input, world }) {
    const wanted = Number(input.contactWorkPropertyId) === 1 ? 1 : 2
    const found = contacts(world).filter((contact) => contact.contactWorkPropertyId === wanted)
    return paged(fitting(found, input, { searchKey: like('contactCode', 'contactName') }), input)
  },
  GetContactDetail({ input, world }) {
    const contact = contacts(world).find(({ id }) => id === Number(input.id)) ?? refuse('供应商不存在')
    const address = { contactPerson: '陈工', moblie: `13700137${contact.id}`, completeAddress: '浙江省绍兴市柯桥区轻纺大道 6 号', isDefault: true }
    return { contact_MainTable: contact, contactAddresses_ChildTable: [address] }
  },
})

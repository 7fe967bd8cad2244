import { paged, refuse, service } from '../../service'

export default service({
  GetCustomerPage({ input, world }) {
    const customers = world.accounts.flatMap((account) => account.userContacts)
    const key = String(input.searchKey ?? '')
    const found = customers.filter((one) => `${one.contactCode}${one.contactName}`.includes(key))
    return paged(found.map((one) => ({ ...one, id: one.contactId })), input)
  },
  GetContactDetail({ input, user }) {
    const contact = user.userContacts.find(({ contactId }) => contactId === Number(input.id)) ?? refuse('客户不存在')
    return { contact_MainTable: { id: contact.contactId, contactCode: contact.contactCode, contactName: contact.contactName } }
  },
})

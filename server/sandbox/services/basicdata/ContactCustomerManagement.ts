import { refuse, service } from '../../service'

export default service({
  GetContactDetail({ input, user }) {
    const contact = user.userContacts.find(({ contactId }) => contactId === Number(input.id)) ?? refuse('客户不存在')
    return { contact_MainTable: { id: contact.contactId, contactCode: contact.contactCode, contactName: contact.contactName } }
  },
})

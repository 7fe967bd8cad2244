import { call } from '@/api'
import type { MasterRecord } from './record'

interface Contact extends MasterRecord {
  contactCode: string
  contactName: string
  /** The name of its class. */
  customerGradeidName?: string
}

/** A customer or supplier with the lists below it, which come apart. */
export async function loadContact(manager: string, id: number) {
  const contact = await call.get<Contact>('basicPort', `${manager}/Get`, { id })
  const details = await call.get<Record<string, object[] | null>>('basicPort', `${manager}/GetContactDetail`, { id })
  return {
    ...contact,
    contactAttachments: details.basContactAttachmentDtos ?? [],
    contactProperty: details.contactProperty ?? [],
    contactOu_ChildTable: details.contactOu_ChildTable ?? [],
    contactBanks_ChildTable: details.contactBanks_ChildTable ?? [],
    contactAddress_ChildTable: details.contactAddresses_ChildTable ?? [],
  }
}

import { call, withLists } from '@/api'
import type { MasterRecord } from './record'

/** A customer or a supplier. */
export interface Contact extends MasterRecord {
  ouId_OuName?: string
  opAreaId_AreaName?: string
  contactCode: string
  contactName: string
  contactFullName?: string
  /** The name of its class. */
  customerGradeidName?: string
  contactWorkPropertyId?: number[]
  contactWorkPropertyIdTValue?: string
  paymentTermId?: number
  paymentTermName?: string
  priceMode?: number | ''
  taxComputationMode?: number
  contactProperty: object[]
  contactAttachments: object[]
}

/** A customer or supplier with the lists below it, which are loaded separately. */
export async function loadContact(manager: string, id: number) {
  const contact = await call.get<Contact>('basicPort', `${manager}/Get`, { id })
  const details = await call.get<Record<string, object[] | null>>('basicPort', `${manager}/GetContactDetail`, { id })
  return {
    ...withLists(contact, 'contactWorkPropertyId'),
    contactAttachments: details.basContactAttachmentDtos ?? [],
    contactProperty: details.contactProperty ?? [],
    contactOu_ChildTable: details.contactOu_ChildTable ?? [],
    contactBanks_ChildTable: details.contactBanks_ChildTable ?? [],
    contactAddress_ChildTable: details.contactAddresses_ChildTable ?? [],
  }
}

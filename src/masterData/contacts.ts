import { call } from '@/api'

/** A customer or supplier with the lists below it, which come apart. */
export async function loadContact<R>(manager: string, id: number): Promise<R> {
  const contact = await call.get<R>('basicPort', `${manager}/Get`, { id })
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

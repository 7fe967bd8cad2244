import { call } from '@/api'

/** Without a member system there is nothing to say about members. */
export const hasMembers = () =>
  call
    .post<boolean>('retailreport', 'BiStoreRetailReport/GetCrmServerIsOpen', undefined, { quiet: true })
    .catch(() => false)

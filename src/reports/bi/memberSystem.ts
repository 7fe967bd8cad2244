import { call } from '@/api'

/** Without a member system there are no figures about members. */
export const hasMembers = () =>
  call
    .post<boolean>('retailreport', 'BiStoreRetailReport/GetCrmServerIsOpen', undefined, { quiet: true })
    .catch(() => false)

import { withLists } from '@/api'
import { codes, operation, organisation, type Reply } from './operation'
import { hasMemberSystem } from './parameters'
import type { Member } from './records'

const ofShop = () => {
  const { groupCode, ouCode } = codes()
  return { groupCode, shopOuCode: ouCode }
}
const data = <T>(reply: Reply) => reply.data as T
/** The list may be missing for a member without coupons. */
const memberIn = ({ resultInfo }: Reply) => (resultInfo as Member | null) && withLists(resultInfo as Member, 'coupons')
const rows = <T>(reply: Reply) => data<T[] | null>(reply) ?? []

/** A member by card or phone number, with coupons and points at the given time. Nothing for a number that nobody has. */
export const searchMember = operation('searchMember', {
  body: (memberCardCodeOrMobile: string, validTime: string) => {
    const { groupCode, ouCode, shopCode } = codes()
    return { groupCode, ouCode, shopCode, memberCardCodeOrMobile, validTime }
  },
  answer: memberIn,
  closed: null,
})

export interface FormValue {
  name: string
  value: unknown
}

export const RegistrationMember = operation('RegisterByConfig', {
  body: (items: FormValue[], defItems: FormValue[], shopEmployeesCode: string) => ({
    ...organisation(),
    shopCode: codes().shopCode,
    shopEmployeesCode,
    items,
    defItems,
  }),
  answer: memberIn,
  closed: null,
})

/** The fields that the chain asks of a new member. */
export const GetRegisterConfig = operation('GetRegisterConfig', { body: organisation, closed: [] as unknown })

/** Sends a code to a phone. It comes back too, to be compared with what the member says. */
export const SMSVerificationCode = operation('SendMessageCenterSms', {
  body: (mobile: string) => {
    const { groupId, ouId } = codes()
    return { ...organisation(), groupId, ouId, mobile, isExtendContent: true, extendContent: '' }
  },
  answer: (reply) => data<unknown>(reply),
  closed: undefined,
  log: 'refusals',
})

export const SendWxMsg = operation('SendWxMsg', {
  body: (mobile: string) => ({ ...organisation(), mobile, isResetPwd: false }),
  answer: (reply) => data<unknown>(reply),
  closed: undefined,
  log: 'refusals',
})

/** Refuses a wrong password, or a wrong code of the member's own app. */
export const VerifyMemberPwd = operation('VerifyMemberPwd', {
  body: (mobileOrCardCode: string, verifyCode: string, isDynamicCode = false) => ({
    ...organisation(),
    mobileOrCardCode,
    verifyCode,
    isDynamicCode,
    isVerifyCode: false,
  }),
  answer: () => undefined,
  closed: undefined,
  log: 'refusals',
})

const listIn = (reply: Reply) => ({ items: rows<Record<string, unknown>>(reply), totalCount: reply.totalCount ?? 0 })
const emptyList = { items: [], totalCount: 0 }

/** Members for a report. The report itself says whether the member system can be asked. */
export const VarnelMemberList = operation('VarnelMemberList', {
  body: (query: object, _isOpen: unknown) => query,
  isOpen: (_query, isOpen) => isOpen === 0,
  answer: listIn,
  closed: emptyList,
  log: 'nothing',
})
/** Grades for a report. The report itself says whether the member system can be asked. */
export const VarnelGradeList = operation('VarnelGradeList', {
  body: (query: object, _isOpen?: boolean) => query,
  isOpen: (_query, isOpen) => isOpen ?? hasMemberSystem(),
  answer: listIn,
  closed: emptyList,
  log: 'nothing',
})

export interface MemberTag {
  id: number
  tagName: string
  /** 1: a user who serves the member may remove it. */
  tagTypeid: number
  isSelected?: boolean
}
export interface MemberTagGroup {
  tagGroupName: string
  tags: MemberTag[]
}

/** All tags in their groups; the member's own are marked. */
export const SearchTagGroupAndTags = operation('SearchTagGroupAndTags', {
  body: (memberCardCode: string) => ({ ...ofShop(), memberCardCode }),
  // Head office may have made a group that has no tags yet.
  answer: (reply): MemberTagGroup[] => rows<MemberTagGroup>(reply).map((group) => withLists(group, 'tags')),
  closed: [],
  log: 'refusals',
})

/** Gives a member these tags in place of the earlier ones. */
export const MemberCoverTags = operation('MemberCoverTags', {
  body: (memberCardCode: string, tagIds: number[]) => ({ ...ofShop(), memberCardCode, tagIds }),
  answer: () => undefined,
  closed: undefined,
  log: 'refusals',
})

export const GetMemberExpendRecordList = operation('GetMemberExpendRecordList', {
  body: (query: object) => ({ ...query, ...organisation() }),
  answer: listIn,
  closed: emptyList,
})
export const GetIntegralExchList = operation('GetIntegralExchList', {
  body: (query: object) => ({ ...query, ...organisation() }),
  answer: listIn,
  closed: emptyList,
})

/** The text of a salesperson's own code, by which new members belong to that salesperson. */
export const QueryQrCode = operation('QueryQrCode', {
  body: (employeeCode: string) => ({ ...organisation(), shopCode: codes().shopCode, employeeCode }),
  answer: (reply) => reply.msg,
  closed: '',
  log: 'refusals',
})

export interface MemberAddress {
  id: number
  addressTag: string
  adAreaLevel1: string
  adAreaLevel2: string
  adAreaLevel3: string
  completeAddress: string
  contactPerson: string
  phone: string
  mobile: string
  postCode: string
  isDefault: boolean
  moblieAreaCode: string
}
export const newAddress = (): MemberAddress => ({
  id: 0,
  addressTag: '',
  adAreaLevel1: '',
  adAreaLevel2: '',
  adAreaLevel3: '',
  completeAddress: '',
  contactPerson: '',
  phone: '',
  mobile: '',
  postCode: '',
  isDefault: false,
  moblieAreaCode: '',
})

export const GetAllAddressListByMember = operation('GetAllAddressListByMember', {
  body: (memberCardCodeOrMobile: string) => ({ ...organisation(), memberCardCodeOrMobile }),
  answer: rows<MemberAddress>,
  closed: [newAddress()],
})
export const GetSingleAddress = operation('GetSingleAddress', {
  body: (id: number) => ({ id }),
  answer: data<MemberAddress>,
  closed: newAddress(),
})
export const EditMemberAddress = operation('EditMemberAddress', {
  // A list of addresses also has what depends on this sale, such as the postage.
  body: ({ memberCardCodeOrMobile, ...address }: MemberAddress & { memberCardCodeOrMobile: string }) => ({
    ...Object.fromEntries(
      Object.entries(newAddress()).map(([name, empty]) => [name, address[name as keyof MemberAddress] ?? empty]),
    ),
    ...organisation(),
    memberCardCodeOrMobile,
  }),
  answer: data<MemberAddress>,
  closed: newAddress(),
})

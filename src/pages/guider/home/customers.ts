import { shallowRef } from 'vue'
import { call } from '@/api'
import { askMembers, detailsPageOf, memberListRequest, type CustomerRow } from '@/guider/customers'
import type { Found, ListKind } from '@/lists'

interface FriendCounts {
  totalCount: number
  fanCount: number
  memberCount: number
}
interface Query {
  customerKind: 'all' | 'fans' | 'members'
  searchTxt: string
}
type Asked = Query & { skipCount: number; maxResultCount: number }

/** All customers of the guide: members, and those who only follow the chain. */
export function customerBook() {
  const counts = shallowRef<FriendCounts>()
  const loadCounts = async () =>
    void (counts.value = await call.get<FriendCounts>('wx', 'GuiderV2MemberService/GetEmployeeFriend', undefined, {
      quiet: true,
    }))

  const fans = async ({ searchTxt, skipCount, maxResultCount }: Asked, signal: AbortSignal) => {
    const found = await call.post<Found<CustomerRow>>(
      'wx',
      'GuiderV2FanService/Search',
      {
        searchTxt,
        sex: [],
        adAreaLevel1: '',
        adAreaLevel2: '',
        adAreaLevel3: '',
        subscribeTime: '',
        tags: [],
        skipCount,
        maxResultCount,
      },
      { signal },
    )
    // A fan's id is that of a customer, not of a member.
    return {
      ...found,
      items: (found.items ?? []).map((fan) => ({ ...fan, id: 0, customerId: fan.customerId || fan.id })),
    }
  }
  const members = ({ customerKind, searchTxt, skipCount, maxResultCount }: Asked, signal: AbortSignal) =>
    askMembers(
      {
        onlyMember: customerKind === 'members',
        svrEmployeeTypeId: 0,
        skipCount: Math.floor(skipCount / maxResultCount) + 1,
        quickName: searchTxt,
        maxResultCount,
        gradeList: [],
        tagList: [],
        birthStartTime: '',
        birthEndTime: '',
        sorting: '',
        isGetFriend: true,
      },
      { signal },
    )

  const kind: ListKind<Query, CustomerRow> = {
    isOfUser: true,
    texts: [...memberListRequest.texts],
    pageFields: memberListRequest.pageFields,
    query: () => ({ customerKind: 'all', searchTxt: '' }),
    tabs: [
      { text: ['all', '全部'], fields: { customerKind: 'all' }, count: () => counts.value?.totalCount },
      { text: ['NonMember', '非会员'], fields: { customerKind: 'fans' }, count: () => counts.value?.fanCount },
      { text: ['CRM', '会员'], fields: { customerKind: 'members' }, count: () => counts.value?.memberCount },
    ],
    search: [{ field: 'searchTxt', text: ['searchCustomers', '姓名、手机号或卡号'] }],
    async ask(body, { signal }) {
      const query = body as Asked
      if (!query.skipCount) void loadCounts().catch((error: unknown) => console.warn(error))
      return query.customerKind === 'fans' ? fans(query, signal) : members(query, signal)
    },
    idOf: ({ id, customerId }) => id || -customerId!,
    // For a customer who is no member there are only the details of a fan.
    detail: (_id, _context, row) =>
      row?.id ? detailsPageOf(row.id) : `pages/guider/fansDetail/fansDetail?customerId=${row?.customerId}`,
    opensFirst: false,
    empty: ['noCustomers', '还没有客户'],
  }
  return kind
}

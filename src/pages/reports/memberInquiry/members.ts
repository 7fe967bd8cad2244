import { GET_SYSTEM_PARAMS, serviceUrl, type Text, type Translate } from '@/api'
import { dateText } from '@/common'
import type { Filter, ListKind } from '@/lists'
import { GetMemberParameters, VarnelGradeList, VarnelMemberList } from '@/members'
import { locked, type Registered } from '@/reports/question'
import { asker } from '@/reports/whose'
import { kept, useScope } from '@/store'

interface Query {
  groupCode: string
  ouId: number
  ouCode: string
  ouName: string
  shopId: number | ''
  svrShopCode: string
  shopName: string
  moboileOrCard: string
  employeeCodeList: string[]
  employeeCodeListName: string
  memberName: string
  gradeCodeList: string[]
  gradeCodeListName: string
  birthStartDt: Date | ''
  birthEndDt: Date | ''
  regStartDt: Date | ''
  regEndDt: Date | ''
  billCountStart: string
  billCountEnd: string
  integralStart: string
  integralEnd: string
  payAmountStart: string
  payAmountEnd: string
  RouteName: string
  customerId?: number
  /** Whether the user has searched. Until then nobody is listed. It isn't sent. */
  isSearched: boolean
}
export interface FoundMember extends Registered {
  memberId: number
  cardCode: string
  memberName: string
  mobile: string
  gradeName: string
  shopName: string
  payAmount: number
  billCount: number
  integral: number
}

type Bound = `${'billCount' | 'integral' | 'payAmount'}${'Start' | 'End'}`
const ranges: [from: Bound, to: Bound, fault: Text][] = [
  ['billCountStart', 'billCountEnd', ['membertip', '购买次数开始值不能大于购买次数结束值']],
  ['integralStart', 'integralEnd', ['membertip1', '有效积分开始值不能大于有效积分结束值']],
  ['payAmountStart', 'payAmountEnd', ['membertip2', '累计消费开始值不能大于累计消费结束值']],
]
/** The first range that ends before it begins. */
export const rangeFault = (query: Pick<Query, Bound>, t: Translate) => {
  const wrongRange = ranges.find(
    ([from, to]) => query[from] !== '' && query[to] !== '' && Number(query[from]) > Number(query[to]),
  )
  return wrongRange && t(...wrongRange[2])
}

const dayOf = (date: Date | '', time: string) => (date ? [`${dateText(date, 'Y-m-d')} ${time}`] : [])
const span = (from: Date | '', to: Date | '', pattern: string) =>
  from && to ? `${dateText(from, pattern)} - ${dateText(to, pattern)}` : ''
const noStaff = { employeeCodeList: [], employeeCodeListName: '' }
const basic = (method: string) => serviceUrl('basicPort', method)

const filters: Filter<Query>[] = [
  {
    kind: 'pick',
    key: 'outOu',
    label: ['Ou', '组织'],
    ids: 'ouId',
    names: 'ouName',
    required: true,
    isLocked: () => asker().isStore || asker().isCustomer,
    request: (_query, { t }) => ({
      key: 'outOu',
      title: t('SelectOu', '选组织'),
      label: 'ouName',
      value: 'id',
      childrenKey: 'children',
      type: 'get',
      queryKey: 'ouName',
      multiple: false,
      params: { ouType: 2 },
      url: basic('OuManagement/GetTreeWithOuType'),
    }),
    take: ([{ source, key, name }]) => ({
      ouId: Number(key),
      ouName: String(name),
      ouCode: String((source as { ouCode?: string } | undefined)?.ouCode ?? ''),
      shopId: '',
      svrShopCode: '',
      shopName: '',
      ...noStaff,
      gradeCodeList: [],
      gradeCodeListName: '',
    }),
  },
  {
    kind: 'pick',
    key: 'shopId',
    label: ['shop', '店铺'],
    ids: 'shopId',
    names: 'shopName',
    isLocked: () => asker().isStore,
    request: ({ ouId }, { t }) => ({
      key: 'shopId',
      title: t('chooseStore', '选店铺'),
      leftProp: 'shopCode',
      rightProp: 'shopName',
      type: 'post',
      queryKey: 'SearchKey',
      multiple: false,
      url: basic('ShopManagement/GetAllForSelect'),
      params: {
        filterCloesShop: true,
        routeName: 'memberInquiry',
        ouIdList: [ouId],
        SearchKey: '',
        customerSupplierId: asker().isCustomer ? asker().customerId : 0,
        status: -1,
        opAreaIds: [],
      },
    }),
    take: ([row]) => ({
      shopId: Number(row.id),
      svrShopCode: String(row.shopCode),
      shopName: String(row.shopName),
      ...noStaff,
    }),
  },
  {
    kind: 'pick',
    key: 'employee',
    label: ['svrEmployeeId', '服务人员'],
    ids: 'employeeCodeList',
    names: 'employeeCodeListName',
    needs: ({ shopId }) => (shopId ? undefined : ['shop', '店铺']),
    request: ({ ouId, shopId }, { t }) => ({
      key: 'employee',
      title: t('chooseServiceStaff', '选服务人员'),
      leftProp: 'employeeCode',
      rightProp: 'employeeName',
      selectKey: 'employeeCode',
      type: 'post',
      queryKey: 'SearchKey',
      multiple: true,
      url: basic('EmployeeManagement/GetListForSelect'),
      params: {
        employeeCode: '',
        employeeName: '',
        stockId: '',
        SearchKey: '',
        sorting: '',
        deptId: [],
        ouId: [ouId],
        shopEmployeeType: { shopId: [shopId], typeId: 4 },
      },
    }),
    take: (rows) => ({
      employeeCodeList: rows.map(({ employeeCode }) => String(employeeCode)),
      employeeCodeListName: rows.map(({ employeeName }) => employeeName).join(),
    }),
  },
  {
    kind: 'pick',
    key: 'grade',
    label: ['levelOfMembership', '会员等级'],
    ids: 'gradeCodeList',
    names: 'gradeCodeListName',
    async request({ groupCode, ouId, ouCode }, { t }) {
      await GetMemberParameters()
      // An empty value counts as 0.
      const { SD0012 } = await GET_SYSTEM_PARAMS({ ouId })
      const { items } = await VarnelGradeList({ groupCode, ouCode }, Number(SD0012) === 0)
      return {
        key: 'grade',
        title: t('chooseGrade', '选会员等级'),
        leftProp: 'gradeCode',
        rightProp: 'gradeName',
        selectKey: 'gradeCode',
        multiple: true,
        options: items,
      }
    },
    take: (rows) => ({
      gradeCodeList: rows.map(({ gradeCode }) => String(gradeCode)),
      gradeCodeListName: rows.map(({ gradeName }) => gradeName).join(),
    }),
  },
  { kind: 'dates', label: ['birthday', '生日'], from: 'birthStartDt', to: 'birthEndDt' },
  { kind: 'dates', label: ['registeredOn', '注册日期'], from: 'regStartDt', to: 'regEndDt' },
  ...(
    [
      ['billCountFrom', '最少购买次数', 'billCountStart'],
      ['billCountTo', '最多购买次数', 'billCountEnd'],
      ['pointsFrom', '最低有效积分', 'integralStart'],
      ['pointsTo', '最高有效积分', 'integralEnd'],
      ['spentFrom', '最低累计消费', 'payAmountStart', 2],
      ['spentTo', '最高累计消费', 'payAmountEnd', 2],
    ] as const
  ).map(([key, text, field, decimalLen]): Filter<Query> => ({
    kind: 'text',
    label: [key, text],
    field,
    number: { min: 0, decimalLen },
  })),
]

/** The members of the chain. Users who work in a shop see its members at once; other users see members only after a search. */
export const members: ListKind<Query, FoundMember> = {
  texts: 'ReportQuery',
  pageFields: ['skipCount', 'maxResultCount'],
  async ask(body) {
    await GetMemberParameters()
    const { items, totalCount } = await VarnelMemberList(locked(body, { shop: 'shopId', customer: 'customerId' }), 0)
    return { items, totalCount }
  },
  query() {
    const { ouId, ouName } = useScope()
    const { isStore, isCustomer, shop, customerId } = asker()
    const { groupCode = '', ouCode = '' } = (kept.USER_INFO.get() ?? {}) as { groupCode?: string; ouCode?: string }
    return {
      groupCode,
      ouId,
      ouCode,
      ouName,
      shopId: '',
      svrShopCode: '',
      shopName: '',
      ...(isStore && shop && { shopId: shop.id, svrShopCode: shop.code ?? '', shopName: shop.name }),
      moboileOrCard: '',
      ...noStaff,
      memberName: '',
      gradeCodeList: [],
      gradeCodeListName: '',
      birthStartDt: '',
      birthEndDt: '',
      regStartDt: '',
      regEndDt: '',
      billCountStart: '',
      billCountEnd: '',
      integralStart: '',
      integralEnd: '',
      payAmountStart: '',
      payAmountEnd: '',
      RouteName: 'memberInquiry',
      ...(isCustomer && { customerId }),
      isSearched: isStore,
    }
  },
  sentFields({ isSearched: _searched, ...query }) {
    const {
      birthStartDt = '',
      birthEndDt = '',
      regStartDt = '',
      regEndDt = '',
      employeeCodeListName = '',
      gradeCodeListName = '',
    } = query
    const names = (text: string) => text.split(',').filter(Boolean)
    return {
      ...query,
      userID: kept.userId.get(),
      employeeCodeListName: names(employeeCodeListName),
      gradeCodeListName: names(gradeCodeListName),
      birthDate: [...dayOf(birthStartDt, '00:00:00'), ...dayOf(birthEndDt, '23:59:59')],
      showBirthDate: span(birthStartDt, birthEndDt, 'm/d'),
      regDate: [...dayOf(regStartDt, '00:00:00'), ...dayOf(regEndDt, '23:59:59')],
      showRegDate: span(regStartDt, regEndDt, 'Y/m/d'),
    }
  },
  needs: ({ isSearched, moboileOrCard, memberName }) =>
    isSearched || moboileOrCard || memberName ? undefined : ['searchConditions', '查询条件'],
  check: rangeFault,
  confirmed: { isSearched: true },
  search: [
    { field: 'moboileOrCard', text: ['cardOrMobile', '会员卡号或手机号'] },
    { field: 'memberName', text: ['memberName', '会员姓名'] },
  ],
  filters,
  idOf: ({ memberId }) => memberId,
  empty: ['noMembers', '没有会员'],
}

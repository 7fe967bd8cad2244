import { serviceUrl } from '@/api'
import type { ListKind } from '@/lists'
import { till } from '@/pos/sale'
import { namesOf } from '@/select'
import { findRecords, type RechargeRecord } from '@/tillServices'

const query = () => ({
  CardCode: '',
  Mobile: '',
  MemberName: '',
  BillNo: '',
  PersonnelIds: [] as number[],
  employeeName: '',
  CreateBys: '',
  CreateBysName: '',
  BillType: '' as string | number,
  BillTypeName: '',
  RechargeTimeBegin: '' as Date | '',
  RechargeTimeEnd: '' as Date | '',
})
type Totals = Awaited<ReturnType<typeof findRecords>>['totalDto']

/** The list of top-ups of members' accounts in this shop. */
export const rechargeRecords = (): ListKind<ReturnType<typeof query>, RechargeRecord, Totals> => ({
  texts: 'appMemberrecharge',
  pageSize: 12,
  query,
  beginsItself: false,
  idOf: ({ billNo }) => billNo,
  empty: ['noRecharges', '没有充值记录'],
  async ask(body, { signal }) {
    const page = await findRecords(body as Record<string, unknown>, { signal })
    return { ...page, totals: page.totalDto }
  },
  search: [
    { field: 'CardCode', text: ['Cardnumber', '卡号'] },
    { field: 'Mobile', text: ['moblie', '手机'] },
    { field: 'MemberName', text: ['memberName', '会员姓名'] },
    { field: 'BillNo', text: ['billNo', '单号'] },
  ],
  filters: [
    {
      kind: 'pick',
      key: 'employeeID',
      label: ['PersonnelName', '营业员'],
      ids: 'PersonnelIds',
      names: 'employeeName',
      take: ([{ id, employeeName }]) => ({ PersonnelIds: [Number(id)], employeeName: String(employeeName) }),
      request(_query, { t }) {
        const { ouId, shopId } = till()
        return {
          key: 'employeeID',
          title: t('SelectSalesperson', '选营业员'),
          type: 'post',
          url: serviceUrl('basicPort', 'EmployeeManagement/GetAllListForSelect'),
          leftProp: 'employeeName',
          params: {
            employeeCode: '',
            employeeName: '',
            stockId: '',
            searchKey: '',
            sorting: '',
            deptId: [],
            ouId: [ouId],
            shopEmployeeType: { shopId: [shopId], typeId: 8 },
            status: 1,
            employeeStatus: 1,
          },
        }
      },
    },
    {
      kind: 'pick',
      key: 'CreateBysName',
      label: ['operator', '操作员'],
      ids: 'CreateBys',
      names: 'CreateBysName',
      take: (rows) => ({ CreateBys: namesOf(rows, 'userCode'), CreateBysName: namesOf(rows, 'displayName') }),
      request: (_query, { t }) => ({
        key: 'CreateBysName',
        title: t('operator', '操作员'),
        type: 'get',
        url: serviceUrl('basicPort', 'User/GetUserListWithMemberCenterId'),
        leftProp: 'userCode',
        rightProp: 'displayName',
        selectKey: 'userCode',
        queryKey: 'info',
        multiple: true,
        params: { memberCenterId: till().ouId, info: '' },
      }),
    },
    {
      kind: 'pick',
      key: 'BillType',
      label: ['BillType', '单据类型'],
      ids: 'BillType',
      names: 'BillTypeName',
      take: ([{ itemValue, itemName }]) => ({ BillType: Number(itemValue), BillTypeName: String(itemName) }),
      request: (_query, { t }) => ({
        key: 'BillType',
        title: t('BillType', '单据类型'),
        type: 'get',
        url: serviceUrl('basicPort', 'DataDictionary/GetDictItem'),
        leftProp: 'itemName',
        selectKey: 'itemValue',
        queryKey: 'itemName',
        params: { dictName: 'CRM_RechargeBillType' },
      }),
    },
    { kind: 'dates', label: ['rechargeTime', '充值时间'], from: 'RechargeTimeBegin', to: 'RechargeTimeEnd' },
  ],
})

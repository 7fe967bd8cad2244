/** The kinds of open tasks with customers, in the order in which they are shown. */
export const pendings = [
  { tapType: 'account', field: 'notConfirmCount', titleOne: '客户对账', titleTwo: '待确认账单数', unit: '笔' },
  { tapType: 'confirm', field: 'billCount', titleOne: '收货确认', titleTwo: '待确认单据数', unit: '笔' },
  { tapType: 'temporary', field: 'remainnatamount', titleOne: '临时信贷', titleTwo: '未还总额', unit: '万' },
] as const

import type { Text } from '@/api'

interface Pending {
  tapType: 'account' | 'confirm' | 'temporary'
  field: 'notConfirmCount' | 'billCount' | 'remainnatamount'
  titleOne: Text
  titleTwo: Text
  unit: Text
}

/** The kinds of open tasks with customers, in the order in which they are shown. */
export const pendings: Pending[] = [
  {
    tapType: 'account',
    field: 'notConfirmCount',
    titleOne: ['customerAccounts', '客户对账'],
    titleTwo: ['statementsToConfirm', '待确认账单数'],
    unit: ['unitBills', '笔'],
  },
  {
    tapType: 'confirm',
    field: 'billCount',
    titleOne: ['receiptsOfGoods', '收货确认'],
    titleTwo: ['billsToConfirm', '待确认单据数'],
    unit: ['unitBills', '笔'],
  },
  {
    tapType: 'temporary',
    field: 'remainnatamount',
    titleOne: ['shortCredit', '临时信贷'],
    titleTwo: ['owedInAll', '未还总额'],
    unit: ['unitWan', '万'],
  },
]

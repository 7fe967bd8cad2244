import type { Translate } from '@/api'
import { FMONEYNoDecimal } from '@/common'
import type { TableColumn } from '@/components'
import type { RechargeRecord } from '@/tillServices'

const amount = (
  key: 'orgAmount' | 'rechargeAmount' | 'presentAmount' | 'amount',
  text: string,
): TableColumn<RechargeRecord> => ({ key, text, isNumber: true, value: (row) => FMONEYNoDecimal(Number(row[key])) })
const word = (key: keyof RechargeRecord & string, text: string): TableColumn<RechargeRecord> => ({
  key,
  text,
  value: (row) => row[key] as string,
})

/** The records as a table, on wide screens. */
export const recordColumns = (t: Translate): TableColumn<RechargeRecord>[] => [
  { key: 'set', text: t('operation', '操作') },
  { key: 'billTypeIdTValue', text: t('BillType', '单据类型') },
  word('billNo', t('billNo', '单号')),
  word('cardCode', t('memberCard', '会员卡号')),
  word('memberName', t('memberName', '会员姓名')),
  word('moblie', t('mobileNumber', '手机号码')),
  amount('orgAmount', t('orgAmount', '上次余额')),
  amount('rechargeAmount', t('rechargeAmount', '充值金额')),
  amount('presentAmount', t('PresentAmount', '赠送金额')),
  amount('amount', t('ThisBalance', '本次余额')),
  word('channelId_ShopName', t('sChannelId_ShopName', '变动店铺')),
  word('rechargeTime', t('rechargeTime', '充值时间')),
  word('personnelName', t('PersonnelName', '营业员')),
  word('createBy', t('createdBy', '创建人')),
  { ...word('transNo', t('transactionNumber', '交易单号')), isRare: true },
  { ...word('refBillNo', t('refBillNo', '关联单号')), isRare: true },
]

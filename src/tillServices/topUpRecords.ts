import { answeredPage, call } from '@/api'
import { AMONTDECIMAL, dateText } from '@/common'
import { methods } from '@/pos/payment'
import { till } from '@/pos/sale'
import { printTopUp, type TopUpRecord } from '@/print'

export interface RechargeRecord extends TopUpRecord {
  billNo: string
  billTypeId: number
  billTypeIdTValue: string
  cardCode: string
  memberName: string
  moblie: string
  rechargeAmount: string
  presentAmount: number
  orgAmount: string
  amount: string
  rechargeTime: string
  createBy: string
  refBillNo?: string
  /** The gateway's number of the payment, which is needed to refund it. */
  outTradeNo?: string
}
interface Answer {
  pagedResultDtoList: { items: RechargeRecord[] | null; totalCount: number }
  totalDto: { rechargeAmount: number; presentAmount: number } | null
}

/** The number by which a wallet's payment for a top-up is refunded. Services that don't store it have the wallet's own number. */
export const paymentNumber = ({ outTradeNo, transNo }: RechargeRecord) => String(outTradeNo || transNo || '')

const formatRecord = (record: RechargeRecord): RechargeRecord => ({
  ...record,
  rechargeAmount: AMONTDECIMAL(record.rechargeAmount, 4),
  orgAmount: AMONTDECIMAL(record.orgAmount, 4),
  amount: AMONTDECIMAL(record.amount, 4),
  rechargeTime: dateText(record.rechargeTime, 'Y-m-d H:i:s'),
})

/** This shop's movements on members' accounts, the newest first. */
export async function findRecords(
  query: Record<string, unknown>,
  options: { signal?: AbortSignal; quiet?: boolean } = {},
) {
  const { ouId, shopId } = till()
  const answer = await call.get<Answer | null>(
    'crmPort',
    'CrmMemberRechargeRecordManagement/GetALLRechargeDaybDic',
    {
      CardCode: '',
      MemberName: '',
      Mobile: '',
      BillNo: '',
      ChannelId: '',
      ChangeType: '',
      RechargeTime: '',
      Sorting: '',
      CreateBy: '',
      BillType: '',
      BillTypeName: '',
      CreateBys: '',
      CreateBysName: '',
      PersonnelIds: [],
      employeeName: '',
      ChannelIds: [shopId],
      OuIds: ouId,
      MemberCenterId: ouId,
      RechargeTimeBegin: '',
      RechargeTimeEnd: '',
      SkipCount: 0,
      MaxResultCount: 25,
      ...query,
    },
    options,
  )
  const { items, totalCount } = answeredPage(answer)
  return { items: (items ?? []).map(formatRecord), totalCount: totalCount ?? 0, totalDto: answer?.totalDto ?? null }
}

/** Each payment stands in a record under its method's number. */
export const printRecord = (record: RechargeRecord) =>
  printTopUp({
    record,
    shopName: till().shopName,
    columns: methods().map(({ id, paymentName }) => ({ key: String(id), value: paymentName })),
  })

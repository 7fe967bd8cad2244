/*
 * Lists the records of members' accounts page by page and reverses single top-ups. The picked
 * filters in `chosen` and the search text together make the query, and each fetched page also
 * brings the totals. `choose` opens a selection under a key, and the handler of the same key in
 * `usePicks` writes the picked rows into `chosen`. A reversal asks first, settles a missing answer
 * by looking at the record, tells what to pay back and then reloads the list.
 */
import { computed, reactive, ref } from 'vue'
import { isUnanswered, serviceUrl, showError, useTexts } from '@/api'
import { usePagedList } from '@/components'
import { dialogs, toast, withLoading } from '@/platform'
import { maySell, methods, serviceCalls, till, useOpenTill } from '@/pos'
import { usePicks } from '@/select'
import { findRecords, type RechargeRecord } from './records'

/**
 * Made anew for each reset, so that no array is shared between them. The names are there to be
 * shown, but the query sends them along with the ids.
 */
const nothing = () => ({ PersonnelIds: [] as number[], employeeName: '', CreateBys: '', CreateBysName: '', BillType: '' as string | number, BillTypeName: '', RechargeTimeBegin: '', RechargeTimeEnd: '' })
const right = 'PosVipRechargeRefund'

/** Only a top-up that nothing has followed yet. */
export const mayReverse = ({ billTypeId, refBillNo }: Pick<RechargeRecord, 'billTypeId' | 'refBillNo'>) => maySell(right) && billTypeId === 2 && !refBillNo

/** The records of members' accounts, by what they are searched and narrowed. */
export function useRecords() {
  const t = useTexts('appMemberrecharge')
  const text = ref('')
  const searched = ref('CardCode')
  const chosen = reactive(nothing())
  const totals = ref<{ rechargeAmount: number; presentAmount: number } | null>()

  const list = usePagedList<RechargeRecord, object>({
    pageSize: 12,
    // The search text goes under the field named by `searched`: with 'CardCode' and '123' the
    // query holds CardCode '123'. Being last, it wins over a filter of the same name.
    query: () => ({ ...chosen, [searched.value]: text.value }),
    async fetch({ skip, take, signal, query }) {
      const page = await findRecords({ ...query, SkipCount: skip, MaxResultCount: take }, { signal })
      totals.value = page.totalDto
      return page
    },
  })
  useOpenTill(list.refresh)

  // Codes 'a' and 'b' become 'a,b'. No rows give an empty text, the same as a filter that was
  // never set.
  const joined = (rows: Record<string, unknown>[], field: string) => rows.map((row) => row[field]).join(',')
  const { pick } = usePicks({
    employeeID: ([{ id, employeeName }]) => Object.assign(chosen, { PersonnelIds: [Number(id)], employeeName }),
    CreateBysName: (rows) => Object.assign(chosen, { CreateBys: joined(rows, 'userCode'), CreateBysName: joined(rows, 'displayName') }),
    BillType: ([{ itemValue, itemName }]) => Object.assign(chosen, { BillType: itemValue, BillTypeName: itemName }),
  })
  const filters = computed(() => [
    { key: 'employeeID' as const, label: t('PersonnelName', '营业员'), value: chosen.employeeName },
    { key: 'CreateBysName' as const, label: t('operator', '操作员'), value: chosen.CreateBysName },
    { key: 'BillType' as const, label: t('BillType', '单据类型'), value: chosen.BillTypeName },
  ])
  function choose(key: 'employeeID' | 'CreateBysName' | 'BillType') {
    // Read at each call, so that the people offered belong to the shop that is open now.
    const { ouId, shopId } = till()
    const requests = {
      employeeID: {
        title: t('SelectSalesperson', '选营业员'), type: 'post' as const, url: serviceUrl('basicPort', 'EmployeeManagement/GetAllListForSelect'), leftProp: 'employeeName',
        params: { employeeCode: '', employeeName: '', stockId: '', searchKey: '', sorting: '', deptId: [], ouId: [ouId], shopEmployeeType: { shopId: [shopId], typeId: 8 }, status: 1, employeeStatus: 1 },
      },
      CreateBysName: {
        title: t('operator', '操作员'), type: 'get' as const, url: serviceUrl('basicPort', 'User/GetUserListWithMemberCenterId'), leftProp: 'userCode', rightProp: 'displayName', selectKey: 'userCode', queryKey: 'info', multiple: true,
        params: { memberCenterId: ouId, info: '' },
      },
      BillType: {
        title: t('BillType', '单据类型'), type: 'get' as const, url: serviceUrl('basicPort', 'DataDictionary/GetDictItem'), leftProp: 'itemName', selectKey: 'itemValue', queryKey: 'itemName', params: { dictName: 'CRM_RechargeBillType' },
      },
    }
    return pick({ key, ...requests[key] })
  }

  // A record carries the amount paid by each method under that method's id. With 60 under one and
  // 0 under another, only the first is named. If no method has an amount the text is empty, and
  // the caller falls back on the whole top-up.
  const paidBy = (record: RechargeRecord) =>
    methods().filter(({ id }) => Number(record[id])).map(({ id, paymentName }) => `${paymentName} ${String(record[id])}`).join('，')

  /** Takes a top-up back, once: without an answer the records say whether it happened. */
  async function gontoHongchong(record: RechargeRecord) {
    if (!mayReverse(record)) return toast(t('noReversal', '没有权限，或这笔充值不能红冲'))
    const { billNo, memberName } = record
    const question = t('reverseSure', '红冲 {0} 的充值 {1} 元？赠送的金额也会收回。', memberName, Number(record.rechargeAmount))
    if (!(await dialogs.destroy(question, t('hongChong', '红冲')))) return
    try {
      await withLoading(t('reversing', '正在红冲'), async () => {
        try {
          await serviceCalls.reverseTopUp(billNo)
        } catch (error) {
          // Only a missing answer is looked up; a refusal is thrown on at once. If the record now
          // has a `refBillNo`, the reversal did happen and the code goes on as after a success.
          // Otherwise the first error is thrown on.
          if (!isUnanswered(error) || !(await findRecords({ BillNo: billNo })).items.some((one) => one.billNo === billNo && one.refBillNo)) throw error
        }
      })
      await dialogs.alert(t('reversed', '已红冲。请把钱退给顾客：{0}', paidBy(record) || Number(record.rechargeAmount)))
    } catch (error) {
      if (isUnanswered(error)) toast(t('reversalUnknown', '没有收到红冲结果，请刷新后再看'))
      else showError(error)
    }
    // Done after a failure too, because a reversal without an answer may still have changed the
    // record.
    await list.refresh()
  }

  return { t, text, searched, chosen, totals, list, filters, choose, clear: () => Object.assign(chosen, nothing()), gontoHongchong }
}

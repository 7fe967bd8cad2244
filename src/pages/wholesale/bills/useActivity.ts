import { reactive } from 'vue'
import { call, showError } from '@/api'
import type { Bill, Operation } from '@/bills/bill'
import { withLoading } from '@/platform'
import type { SaleHeader } from './saleHeader'

interface Activity {
  id: number
  activityName: string
}

const unused = {
  ouName: [],
  createdDate: [],
  projectStatusList: [],
  activityCode: '',
  activityName: '',
  productCode: '',
  productName: '',
  createStartTime: '',
  createEndTime: '',
  activityType: null,
  activityMode: null,
  startTime: null,
  endTime: null,
  taxComputationModeId: null,
  sorting: null,
  SkipCount: 0,
  MaxResultCount: 99999,
}

/** A change of one of these fields ends the promotion. */
const holdsFor = ['saleOuId', 'customerId', 'priceModeId', 'currencyId'] as const
const noActivity: Partial<SaleHeader> = { activityId: 0, activityName: '' }

/** Changes of a header, which also clear the promotion if they end it. */
export function endingActivity(header: SaleHeader, fields: Partial<SaleHeader>): Partial<SaleHeader> {
  const isOther = holdsFor.some(
    (field) => field in fields && String(fields[field] ?? '') !== String(header[field] ?? ''),
  )
  return header.activityId && isOther ? { ...fields, ...noActivity } : fields
}

/** The promotion that a wholesale bill belongs to. The back end applies it to the prices with the next save. */
export function useActivity(bill: Bill<SaleHeader>, change: (fields: Partial<SaleHeader>) => void) {
  const { t } = bill
  const list = (id: unknown) => (id ? [id] : [])
  const activity = reactive({
    showPopup: false,
    activities: [] as Activity[],
    get activityId() {
      return Number(bill.header.activityId) || undefined
    },

    async open() {
      const { saleOuId, customerId, priceModeId, currencyId } = bill.header
      try {
        const body = {
          ...unused,
          ouIds: list(saleOuId),
          contactIds: list(customerId),
          priceMode: priceModeId,
          currencyId,
        }
        const found = await withLoading('Loading...', () =>
          call.post<{ items?: Activity[] | null }>('mcOuPrice', 'McWholeSaleActManagement/GetAll', body),
        )
        // All activities come in one answer, without a count.
        activity.activities = found.items ?? []
      } catch (error) {
        showError(error)
      }
      activity.showPopup = true
    },
    /** A tap on the chosen one takes it off. */
    choose(id: number) {
      const { activityName } = activity.activities.find((one) => one.id === id)!
      change(id === activity.activityId ? noActivity : { activityId: id, activityName })
      activity.showPopup = false
    },
    operation: (): Operation => ({
      text: t('chooseActivity', '选择促销活动'),
      run: activity.open,
      isHidden: !bill.isModifiable || !bill.header.customerId,
    }),
  })
  return activity
}

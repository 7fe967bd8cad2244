import { pageAddress } from '@/platform'
import { biBounds, type BiQuestion } from './bi'

/** The parameters of the page about one kind of goods. */
export interface GoodsDetailsEntry {
  picturePath: string
  productCode: string
  productId: number
  productName: string
  bill_date_start: string
  bill_date_end: string
  /** 0 means the user's own organisation. */
  ouId: number | number[]
}

/** The page about one kind of goods, for the same period and organisations as the list that opens it. */
export function goodsDetailsAddress(
  {
    picImage,
    productCode,
    productId,
    productName,
  }: { picImage?: string; productCode: string; productId: number; productName: string },
  { days, ouIds }: Pick<BiQuestion, 'days'> & { ouIds?: number[] },
) {
  const { dateTimeStart, dateTimeEnd } = biBounds(days)
  const data: GoodsDetailsEntry = {
    picturePath: picImage ?? '',
    productCode,
    productId,
    productName,
    bill_date_start: dateTimeStart,
    bill_date_end: dateTimeEnd,
    ouId: ouIds ?? 0,
  }
  return pageAddress('/pages/BIreport/POSBi/biGoodsDetails/biGoodsDetails', { data })
}

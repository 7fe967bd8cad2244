import { inDataEnvelope } from '../../../../../book/dataWarehouse'
import { service } from '../../../../../service'

/** What people in shops use most. The first page needs no shop. */
export default service('everybody', {
  commonlyUsed: inDataEnvelope(({ origin }) => [
    {
      gridName: '会员跟进',
      skipUrl: `${origin}/prod/h5Extend/#/memberDeliveryFollow`,
      jumpUrl: `${origin}/prod/h5Extend/#/memberDeliveryFollow`,
    },
    { gridName: '店铺实收', skipUrl: '/pages/Report/shopactualreceipt/shopactualreceipt' },
    { gridName: '零售分析', skipUrl: '/pages/Report/RetailInquiry/RetailInquiry' },
    {
      gridName: '业绩详情',
      skipUrl: `${origin}/prod/h5Extend/#/storePerformance`,
      jumpUrl: `${origin}/prod/h5Extend/#/storePerformance`,
    },
  ]),
})

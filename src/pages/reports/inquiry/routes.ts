import { definePages } from '@/platform'

const load = () => import('./InquiryPage.vue')
const brands = () => import('./BrandPage.vue')
const props = (address: string) => ({ props: { address: `/pages/Report/${address}` } })
const margin = (address: string, code: string, isOfBrands = false) => ({
  load: () => import('./MarginGate.vue'),
  props: { address: `/pages/Report/${address}`, code, isOfBrands },
})

/** One page for all reports of what shops sold in a day, a month or a year. */
export default definePages('pages/Report', {
  'RetailInquiry/RetailInquiry': { load, ...props('RetailInquiry/RetailInquiry'), moduleCode: 'appRetailAnlyize' },
  'RetailInquiry/salesManRetailInquiry': {
    load,
    ...props('RetailInquiry/salesManRetailInquiry'),
    moduleCode: 'retailAnalysisSalesPerson',
  },
  'RetailInquiry/salesManRetailInquiryProvinceManager': {
    load,
    ...props('RetailInquiry/salesManRetailInquiryProvinceManager'),
    moduleCode: 'retailAnalysisSalesProvinceManager',
  },
  'SaleMargin/SaleMargin': { ...margin('SaleMargin/SaleMargin', 'SalesMargin'), moduleCode: 'SalesMargin' },
  'SaleMarginOu/SaleMargin': {
    ...margin('SaleMarginOu/SaleMargin', 'salesMarginOrg'),
    moduleCode: 'salesMarginOrg',
  },
  'RetailInquiry/component/BrandInfo/BrandInfo': { load: brands, ...props('RetailInquiry/RetailInquiry') },
  'SaleMargin/component/BrandInfo/SaleBrandInfo': margin('SaleMargin/SaleMargin', 'SalesMargin', true),
  'SaleMarginOu/component/BrandInfo/SaleBrandInfo': margin('SaleMarginOu/SaleMargin', 'salesMarginOrg', true),
})

/*
 * Maps several report addresses to one inquiry page and one brand page. Both learn through their
 * address prop which report they serve, so a new report needs an entry here with its own address
 * and module code.
 */
import { definePages } from '@/platform'

const load = () => import('./InquiryPage.vue')
const brands = () => import('./BrandPage.vue')
/**
 * Spread into an entry, 'SaleMargin/SaleMargin' becomes the prop
 * '/pages/Report/SaleMargin/SaleMargin'. A brand page is given the address of its report and not
 * its own.
 */
const props = (address: string) => ({ props: { address: `/pages/Report/${address}` } })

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
  'SaleMargin/SaleMargin': { load, ...props('SaleMargin/SaleMargin'), moduleCode: 'SalesMargin' },
  'SaleMarginOu/SaleMargin': { load, ...props('SaleMarginOu/SaleMargin'), moduleCode: 'salesMarginOrg' },
  'RetailInquiry/component/BrandInfo/BrandInfo': { load: brands, ...props('RetailInquiry/RetailInquiry') },
  'SaleMargin/component/BrandInfo/SaleBrandInfo': { load: brands, ...props('SaleMargin/SaleMargin') },
  'SaleMarginOu/component/BrandInfo/SaleBrandInfo': { load: brands, ...props('SaleMarginOu/SaleMargin') },
})

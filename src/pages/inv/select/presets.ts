import { serviceUrl } from '@/api'
import type { SelectRequest } from '@/components'

type Preset = Partial<SelectRequest>

const basic = (method: string) => serviceUrl('basicPort', method)

/** What a kind of record needs to be listed and searched. Openers lay their own wishes over it. */
const presets: Record<string, () => Preset> = {
  ou: () => ({
    title: '选组织', titleLangKey: 'Ou', type: 'get', url: basic('OuManagement/GetOusByTypePage'),
    leftProp: 'ouCode', rightProp: 'ouName', leftLabel: '编码', rightLabel: '名称', queryKey: 'SearchKey',
    params: { OuType: 2, SearchKey: '', FilterStatus: false },
  }),
  stock: () => ({
    title: '选仓库', titleLangKey: 'warehouse', type: 'post', url: basic('StockManagement/GetAllForSelect'),
    leftProp: 'stockCode', rightProp: 'stockName', leftLabel: '编码', rightLabel: '名称', queryKey: 'SearchKey',
    params: { SearchKey: '' },
  }),
  contact: () => ({
    title: '选客户', titleLangKey: 'Client', type: 'post', url: basic('ContactCustomerManagement/GetCustomerPage'),
    leftProp: 'contactCode', rightProp: 'contactName', leftLabel: '编码', rightLabel: '名称', queryKey: 'SearchKey',
    params: { SearchKey: '' },
  }),
  supplier: () => ({
    title: '选供应商', type: 'post', url: basic('ContactSupplierManagement/GetSupplierPage'),
    leftProp: 'contactCode', rightProp: 'contactName', leftLabel: '编码', rightLabel: '名称', queryKey: 'SearchKey',
    params: { SearchKey: '', Status: 1 },
  }),
  shop: () => ({
    title: '选店铺', type: 'post', url: basic('ShopManagement/GetAllForSelect'),
    leftProp: 'shopCode', rightProp: 'shopName', leftLabel: '编码', rightLabel: '名称', queryKey: 'SearchKey',
    params: { SearchKey: '' },
  }),
  logistics: () => ({
    title: '选物流公司', type: 'post', url: basic('ContactSupplierManagement/GetSupplierPage'),
    leftProp: 'contactCode', rightProp: 'contactName', leftLabel: '编码', rightLabel: '名称', queryKey: 'SearchKey',
    params: { SearchKey: '', contactWorkPropertyId: 1 },
  }),
  employee: () => ({
    title: '选职员', titleLangKey: 'employees', type: 'post', url: basic('EmployeeManagement/GetAll'),
    leftProp: 'employeeCode', rightProp: 'employeeName', leftLabel: '编码', rightLabel: '名称', queryKey: 'SearchKey',
    params: { SearchKey: '' },
  }),
  dept: () => ({
    title: '选部门', type: 'get', url: basic('DeptManagement/GetTree'),
    leftProp: 'deptCode', rightProp: 'deptName', leftLabel: '编码', rightLabel: '名称', queryKey: 'SearchKey', params: {},
  }),
  financeClass: () => ({
    title: '选账务分类', type: 'get', url: basic('FinanceClass/GetAll'),
    leftProp: 'fclassCode', rightProp: 'fclassName', leftLabel: '编码', rightLabel: '名称', queryKey: 'SearchKey', params: {},
  }),
  dict: () => ({
    title: '请选择', type: 'get', url: basic('DataDictionary/GetDictItem'),
    leftProp: 'itemCode', rightProp: 'itemName', leftLabel: '编码', rightLabel: '名称', params: {},
  }),
}

export type FullRequest = SelectRequest & Required<Pick<SelectRequest, 'immediateChoose' | 'multiple' | 'selectKey' | 'params'>>

/** The opener's request over its preset over the defaults. */
export function completed(request: SelectRequest): FullRequest {
  const preset = request.control ? presets[request.control]?.() : undefined
  return {
    immediateChoose: true, multiple: false, selectKey: 'id', ...preset, ...request,
    params: { ...preset?.params, ...request.params },
  }
}

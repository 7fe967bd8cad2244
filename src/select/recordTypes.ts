import { serviceUrl, type ServicePrefix } from '@/api'
import { pageFrom } from '@/components'
import type { SelectRow } from './kept'

/** One kind of record that can be chosen: how the back end lists it, and the names of its rows' fields. */
export interface RecordType {
  /** The title of the select page, where the pack has none for the key. */
  title: string
  titleLangKey?: string
  httpMethod: 'get' | 'post'
  /** The complete address, for services of another back end. */
  service: ServicePrefix | (() => `http${string}`)
  method: string
  /** The fields with a row's id, name and code. */
  id?: string
  name: string
  code?: string
  /** The request field for the search text; "" where the list can't be searched. */
  queryKey?: string
  /** The request field for the route whose rights apply. */
  routeField?: string
  params?: Record<string, unknown>
  /** All rows, for a kind that isn't requested from a service. */
  rows?: SelectRow[]
  /** The rows are a tree, returned as a whole: the field with a row's children. */
  children?: string
  /** The position of a row in each page, lowest first. Rows without one aren't offered. */
  rank?: (row: SelectRow) => number | undefined
  /** Fields of the row that a single choice also has under another name. */
  alias?: Record<string, string>
}

const ou: RecordType = {
  title: '选组织',
  titleLangKey: 'Ou',
  httpMethod: 'get',
  service: 'basicPort',
  method: 'OuManagement/GetOusByTypePage',
  name: 'ouName',
  code: 'ouCode',
  params: { OuType: 2, SearchKey: '', FilterStatus: false },
}
const stock: RecordType = {
  title: '选仓库',
  titleLangKey: 'warehouse',
  httpMethod: 'post',
  service: 'basicPort',
  method: 'StockManagement/GetAllForSelect',
  name: 'stockName',
  code: 'stockCode',
  routeField: 'routeName',
}
const contact: RecordType = {
  title: '选客户',
  titleLangKey: 'Client',
  httpMethod: 'post',
  service: 'basicPort',
  method: 'ContactCustomerManagement/GetCustomerPage',
  name: 'contactName',
  code: 'contactCode',
  // The service's own spelling. -1 is any kind of customer.
  queryKey: 'serachKey',
  params: { serachKey: '', contactWorkPropertyId: -1 },
}
const supplier: RecordType = {
  title: '选供应商',
  titleLangKey: 'isSupplierBool',
  httpMethod: 'post',
  service: 'basicPort',
  method: 'ContactSupplierManagement/GetSupplierPage',
  name: 'contactName',
  code: 'contactCode',
  routeField: 'url',
  params: { SearchKey: '', Status: 1 },
}
const dept: RecordType = {
  title: '选部门',
  titleLangKey: 'dept',
  httpMethod: 'get',
  service: 'basicPort',
  method: 'DeptManagement/GetTree',
  name: 'deptName',
  code: 'above',
  routeField: 'routeName',
  params: {},
  children: 'children',
}

/**
 * By the name that openers of the select page pass as `control`, and by the number that callers of the filter popup use. Kinds that
 * several sub-apps need are listed here; a sub-app adds its own with `addRecordTypes`.
 */
const types: Record<string, RecordType | undefined> = {
  ou,
  stock,
  contact,
  supplier,
  dept,
  shop: {
    title: '选店铺',
    titleLangKey: 'Shop',
    httpMethod: 'post',
    service: 'basicPort',
    method: 'ShopManagement/GetAllForSelect',
    name: 'shopName',
    code: 'shopCode',
  },
  logistics: {
    ...supplier,
    title: '选物流公司',
    titleLangKey: 'logisticsCompany',
    params: { SearchKey: '', contactWorkPropertyId: 1 },
  },
  employee: {
    title: '选职员',
    titleLangKey: 'employees',
    httpMethod: 'post',
    service: 'basicPort',
    method: 'EmployeeManagement/GetAll',
    name: 'employeeName',
    code: 'employeeCode',
  },
  user: {
    title: '选用户',
    httpMethod: 'post',
    service: 'basicPort',
    method: 'User/GetAll',
    name: 'displayName',
    code: 'userCode',
    queryKey: 'searchKey',
    params: { searchKey: '' },
  },
  financeClass: {
    title: '选账务分类',
    httpMethod: 'get',
    service: 'basicPort',
    method: 'FinanceClass/GetAll',
    name: 'fclassName',
    code: 'fclassCode',
    queryKey: 'searchKey',
    // 1: the text is a part of a name or a code.
    params: { searchType: 1, searchKey: '' },
  },
  dict: {
    title: '请选择',
    httpMethod: 'get',
    service: 'basicPort',
    method: 'DataDictionary/GetDictItem',
    id: 'itemValue',
    name: 'itemName',
    code: 'itemCode',
    queryKey: '',
    params: {},
  },
  1: ou,
  2: supplier,
  3: { ...stock, params: { Status: 1, OuIdList: [], SearchKey: '' } },
  10: contact,
  17: dept,
}

export const urlOf = ({ service, method }: Pick<RecordType, 'service' | 'method'>) =>
  (typeof service === 'function' ? `${service()}/${method}` : serviceUrl(service, method)) as `http${string}`

/** Adds kinds of record that only one sub-app needs: `addRecordTypes({ 15: bankAccounts, brand })`. */
export const addRecordTypes = (more: Record<string | number, RecordType>) => void Object.assign(types, more)

export function recordType(name: string | number | undefined) {
  const type = types[name ?? '']
  return type && { id: 'id', queryKey: 'SearchKey', params: { SearchKey: '' }, ...type }
}

interface Answer {
  items?: (SelectRow & { basPropertyValueList?: SelectRow[] | null })[] | null
  totalCount?: number
}

/** All nodes of a tree, each below its parent. A department's name is called `deptName` in every record. */
function flattenTree(rows: SelectRow[], childrenKey: string, above = ''): SelectRow[] {
  return rows.flatMap(({ [childrenKey]: below, ...row }) => {
    const name = String(row.deptName ?? row.name)
    return [
      { ...row, deptName: name, above },
      ...flattenTree((below ?? []) as SelectRow[], childrenKey, above ? `${above} / ${name}` : name),
    ]
  })
}

/** The rows of an answer: a page, a plain list of them all, or the values of one property. */
export function pageOf(
  answer: Answer | SelectRow[] | null | undefined,
  page: { skip: number; take: number } = { skip: 0, take: Infinity },
  { children, search = '' }: { children?: string; search?: string } = {},
) {
  const { items, totalCount }: Answer = Array.isArray(answer) ? { items: answer } : (answer ?? {})
  if (children) {
    const rows = flattenTree(items ?? [], children).filter(({ deptName }) =>
      String(deptName).toLowerCase().includes(search.trim().toLowerCase()),
    )
    return { items: rows, totalCount: rows.length }
  }
  const rows = items?.[0]?.basPropertyValueList ?? items ?? []
  return Array.isArray(answer)
    ? { items: rows, totalCount: page.skip + rows.length }
    : pageFrom({ items: rows, totalCount }, page)
}

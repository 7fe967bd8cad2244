/*
 * Describes the rows of the supplier form as data: texts, pickers over trees, fixed choices and
 * attachments. A picker row asks through `request`, built by `inTree`, and its `take` turns the
 * chosen node into the changes for the record. Number and name are set together, so the form can
 * show a name without looking it up. Code and organisation are locked once the supplier is saved.
 */
import { serviceUrl, type Text } from '@/api'
import { toast } from '@/platform'
import type { RecordRow } from '@/records'
import type { SelectRow, TreeChoice, TreeSelectRequest } from '@/select'
import type { Supplier } from './supplier'

type Row = RecordRow<Supplier>
const always = () => true
/**
 * A new supplier has id 0, which counts as not saved.
 */
const isSaved = ({ id }: Supplier) => !!id

/**
 * Makes a required text row; `missing` is the message for when it is left empty.
 */
const text = (label: Text, field: string, placeholder: Text, missing: Text): Row => ({ kind: 'text', label, field, placeholder, missing, isRequired: always })

interface Tree extends Pick<TreeSelectRequest, 'label' | 'value' | 'childrenKey' | 'queryKey' | 'params'> {
  path: string
  type?: 'get' | 'post'
}
/**
 * `path` and `type` are taken out and the rest is passed on as it is. The method is GET unless the
 * tree asks for another.
 */
const inTree = ({ path, type = 'get', ...tree }: Tree, title: string, multiple = false): TreeSelectRequest => ({ key: '', title, type, multiple, url: serviceUrl('basicPort', path), ...tree })
/**
 * Changes the type for the compiler only; nothing is converted, so `key` still has to go through
 * `Number`.
 */
const chosen = (row: SelectRow) => row as unknown as TreeChoice

export const supplierRows: Row[] = [
  { ...text(['SupplierProductCode', '供应商编码'], 'contactCode', ['supplierDataApp006', '请输入供应商编码'], ['storeApp008', '编码必填！']), isLocked: isSaved },
  text(['contactName', '供应商名称'], 'contactName', ['supplierDataApp007', '请输入供应商名称'], ['storeApp009', '名称必填！']),
  text(['contactFullName', '供应商全称'], 'contactFullName', ['supplierDataApp008', '请输入供应商全称'], ['supplierDataApp003', '供应商全称必填！']),
  {
    kind: 'pick', label: ['businessOrganization', '业务组织'], field: 'ouId', name: 'ouId_OuName', missing: ['staffAPP018', '业务组织必填！'], isRequired: always, isLocked: isSaved,
    request: () => inTree({ path: 'OuManagement/GetTreeWithOuType', label: 'ouName', value: 'id', childrenKey: 'children', queryKey: 'ouName', params: { Status: 1 } }, '选组织'),
    // Areas are asked for by organisation, so a new organisation resets the area to 0 and an empty
    // name.
    take: (row) => ({ ouId: Number(chosen(row).key), ouId_OuName: chosen(row).name, opAreaId: 0, opAreaId_AreaName: '' }),
  },
  {
    kind: 'picks', label: ['contactWorkPropertyIdTValue', '供应商性质'], field: 'contactWorkPropertyId', name: 'contactWorkPropertyIdTValue', missing: ['supplierDataApp002', '供应商性质必填！'], isRequired: always,
    request: () => inTree({ path: 'DataDictionary/GetDictItem', label: 'itemName', value: 'itemValue', childrenKey: 'children', queryKey: 'SearchKey', params: { dictName: 'SupplierWorkProperty' } }, '供应商性质', true),
    // Nodes with the keys "1" and "3" become [1, 3], and their names are joined by a comma for
    // display.
    take: (rows) => ({ contactWorkPropertyId: rows.map((row) => Number(chosen(row).key)), contactWorkPropertyIdTValue: rows.map((row) => chosen(row).name).join(',') }),
  },
  {
    kind: 'pick', label: ['supplierClass', '供应商分类'], field: 'supplierClassid', name: 'contactClassId_ClassName',
    request: () => inTree({ path: 'ContactCustomerClassManagement/GetTreeList', label: 'className', value: 'id', childrenKey: 'childNodes', queryKey: 'className', params: { Url: 'customer' } }, '供应商分类'),
    take: (row) => ({ supplierClassid: Number(chosen(row).key), contactClassId_ClassName: chosen(row).name }),
  },
  {
    kind: 'pick', label: ['BusinessArea', '业务地区'], field: 'opAreaId', name: 'opAreaId_AreaName', missing: ['shopDataApp003', '业务地区必填！'], isRequired: always, takesZero: true,
    request({ ouId }) {
      // Without an organisation there is nothing to ask by. The hint is shown and undefined is
      // returned in place of a request.
      if (!ouId) return void toast('请先选择业务组织')
      // The only tree here that is fetched by POST, with the organisation as a list of one.
      return inTree({ path: 'OpAreaManagement/GetTreeByOuId', type: 'post', label: 'areaName', value: 'id', childrenKey: 'childItems', queryKey: 'SearchKey', params: { ouIds: [ouId], RouteName: 'repository', status: 1 } }, '选业务地区')
    },
    take: (row) => ({ opAreaId: Number(chosen(row).key), opAreaId_AreaName: chosen(row).name }),
  },
  {
    kind: 'pick', label: ['paymentTerms', '付款条件'], field: 'paymentTermId', name: 'paymentTermName',
    // The method works in pages, so start 0 and a very high limit ask for all terms at once.
    request: () => inTree({ path: 'PaymentTermManagement/GetAll', label: 'termName', value: 'id', childrenKey: 'childNodes', queryKey: 'termName', params: { Status: 1, SkipCount: 0, MaxResultCount: 999_999, SearchKey: '' } }, '付款条件'),
    take: (row) => ({ paymentTermId: Number(chosen(row).key), paymentTermName: chosen(row).name }),
  },
  {
    kind: 'choice', label: ['PriceMode', '取价方式'], field: 'priceMode', isLocked: always,
    choices: [
      { value: 21, text: ['Commodity_pleased', '商品进货价'] }, { value: 12, text: ['RetailPrice', '零售价'] },
      { value: 23, text: ['PurchasePriceList', '采购价格表'] }, { value: 24, text: ['LastPurchasePrice', '最后一次采购价'] },
    ],
  },
  { kind: 'choice', label: ['TaxComputationMode', '计税方式'], field: 'taxComputationMode', isRequired: always, choices: [{ value: 0, text: ['TaxIncluded', '含税'] }, { value: 1, text: ['NoTax', '未税'] }] },
  { kind: 'choice', label: ['Status', '状态'], field: 'status', isRequired: always, choices: [{ value: 1, text: ['Enable', '启用'] }, { value: 0, text: ['Disable', '停用'] }] },
]

export const attachmentRow: Row = {
  kind: 'files', label: ['attachments', '附件'], field: 'contactAttachments', most: 6, full: ['tipsattachments6', '附件上传不超过6个！'],
  // A new file gets id 0 and the id of its supplier, which is itself 0 as long as the supplier has
  // not been saved. Both are set after the spread and so win over fields of the file.
  entry: (file, { id }) => ({ ...file, id: 0, contactId: id }),
}

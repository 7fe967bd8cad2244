import { serviceUrl } from '@/api'
import { ouFilter, selectPage, treeFilter, trees, type MasterListKind, type MasterQuery } from '@/masterData'

interface Query extends MasterQuery {
  searchKey: string
  OuIdList: number[]
  brandId?: number
  categoryId?: number
  /** The names of the chosen records, used only by the filters. */
  brandName?: string
  categoryName?: string
  [field: string]: unknown
}

export interface ListedGoods {
  id: number
  ouId: number
  productCode: string
  productName: string
  status: boolean | number
  brandName?: string
  categoryName?: string
  mainPicture?: string
}

export const goods: MasterListKind<Query, ListedGoods> = {
  manager: 'ProductManagement',
  method: 'GetListByCondition',
  routeName: 'goodsFiles',
  record: 'pages/BasicData/BasicMoudle/goodsData/goodsDataDetail',
  nameField: 'productName',
  searchField: 'searchKey',
  sureDelete: ['sureDeleteGoods', '确定是否删除该商品资料'],
  actions: [
    {
      text: ['Enable', '启用'],
      method: 'AuditCheck',
      question: ['sureEnableGoods', '确定是否启用该商品资料'],
      doneText: ['enabledSuccess', '启用成功'],
      faultOf: (rows) =>
        rows.some(({ status }) => status) ? ['someEnabled', '所选数据已有启用数据，请检查后重试'] : undefined,
    },
    {
      text: ['Disable', '停用'],
      method: 'UnAuditCheck',
      question: ['sureDisableGoods', '确定是否停用该商品资料'],
      doneText: ['disabledSuccess', '停用成功'],
      faultOf: (rows) =>
        rows.some(({ status }) => !status) ? ['someDisabled', '所选数据已有停用用数据，请检查后重试'] : undefined,
    },
  ],
  query: ({ ouId, ouName }) => ({
    searchKey: '',
    OuIdList: [ouId],
    ouName,
    isContansMainPicture: true,
    productCode: '',
    productName: '',
    sorting: '',
  }),
  sentFields: ({ ouName: _ou, brandName: _brand, categoryName: _category, ...query }) => query,
  orders: [
    { text: ['default', '默认'], fields: {} },
    { text: ['Code', '编码'], fields: { sorting: 'ProductCode ASC' } },
    { text: ['Name', '名称'], fields: { sorting: 'ProductName ASC' } },
    { text: ['UpdateTme', '更新时间'], fields: { sorting: 'ModifiedTime ASC' } },
  ],
  filters: [
    ouFilter<Query>('OuIdList', {}),
    treeFilter<Query>({
      key: 'category',
      label: ['Category', '类目'],
      title: ['Category', '类目'],
      ids: 'categoryId',
      names: 'categoryName',
      // Choosing a category includes those below it.
      tree: () => ({ ...trees.categories(), onlyLeaves: false }),
      isSingle: true,
    }),
    {
      kind: 'pick',
      key: 'brand',
      label: ['brand', '品牌'],
      ids: 'brandId',
      names: 'brandName',
      request: (_query, { t }) => ({
        key: 'brand',
        page: selectPage,
        title: t('brand', '品牌'),
        type: 'get',
        url: serviceUrl('basicPort', 'BrandManagement/GetAllForSelect'),
        leftProp: 'brandName',
        rightProp: 'brandCode',
        queryKey: 'SearchKey',
        params: { routeName: 'goodsFiles', SearchKey: '' },
      }),
      take: ([{ id, brandName }]) => ({ brandId: Number(id), brandName: String(brandName) }),
    },
  ],
}

/*
 * Decides which filter rows a report's search page shows and how each one asks for and stores its
 * choice. A caller hands searchOf a report; its type picks a list of row names, rows builds the
 * filters for that report, and the names that don't suit the user or the goods are dropped. Each
 * pick row writes values and their names into the search fields together, and some rows later
 * rebuild their ticks from the two. emptySearch gives the fields to start from.
 */
import { serviceUrl, type Text } from '@/api'
import type { Filter, PickFilter } from '@/lists'
import { asker, placeFilters, tickedShops, useSpecs, type SearchFields } from '@/reports'
import type { SelectRow } from '@/select'
import { propertyValues, specValues, valuesRequest } from './values'

/**
 * Every row works on the same search fields, so rows may read what others have chosen, as the
 * areas do with the theatre.
 */
type Row = Filter<SearchFields>
interface Report {
  /**
   * Does three jobs: it finds the entry in searches, travels as the route name in several
   * requests, and decides whether colours and sizes go by id or by code. A new type has to suit
   * all three.
   */
  type: string
  /**
   * Most rows send the whole list; the business areas are asked for with its first entry alone.
   */
  ouId: number[]
  /** 1 where single sizes are searched. */
  goodsType?: number
}

/**
 * For the pickers whose request names a label and a value: their rows are read by key and name.
 * Pickers with leftProp and rightProp are read by id and their own name field instead, so the two
 * kinds of take must not be swapped.
 */
const ids = (rows: SelectRow[]) => rows.map(({ key }) => Number(key))
/**
 * Joined with commas, without a space. The rows that restore names split on the same comma.
 */
const names = (rows: SelectRow[]) => rows.map(({ name }) => name).join()
/**
 * Serves as the label of the theatre row and as the answer of the areas row when no theatre is
 * chosen, so the user is told the same name he sees above.
 */
const theatre: Text = ['Theater', '战区']
/**
 * Builds a pick row from its parts. The extras are spread last, so a lock or a missing check can
 * be added, and a default replaced.
 */
const tree = (
  key: string,
  label: Text,
  names: keyof SearchFields,
  request: PickFilter<SearchFields>['request'],
  take: PickFilter<SearchFields>['take'],
  more: Partial<PickFilter<SearchFields>> = {},
): Row => ({ kind: 'pick', key, label, names, request, take, ...more })
const basic = (method: string) => serviceUrl('basicPort', method)

/**
 * The colour and size rows differ only in the fields they use. The key in by runs through the
 * whole row: ticks are built with it, the request is chosen by it and the choice is stored by it,
 * so the three have to agree.
 */
const spec = (
  name: 'colour' | 'size',
  label: Text,
  field: 'colorIds' | 'sizeIds',
  names: 'colorNames' | 'sizeNames',
  /** The product analysis knows them by their ids, the reports on stock by their codes. */
  by: 'id' | 'specValueCode',
) =>
  tree(
    name,
    label,
    names,
    (draft, { t }) => {
      // Names are stored as one string in the order of their values. colorIds [7, 9] with
      // colorNames '红,蓝' gives 7 the name 红 and 9 the name 蓝.
      const known = draft[names].split(',')
      // With nothing chosen the split still gives one empty name, but no value is there to take
      // it, so no tick appears.
      const ticked = draft[field].map((value, index) => ({ [by]: value, specValueName: known[index] }))
      const { request, requestOfGoods } = useSpecs()
      // Ids are stored as numbers and codes as strings, which is why the take below converts by
      // the same test.
      return by === 'id' ? request(name, label, t, 'id', ticked) : requestOfGoods(name, label, t, ticked)
    },
    (chosen) => ({
      [field]: chosen.map((value) => (by === 'id' ? Number(value.id) : String(value[by]))),
      [names]: chosen.map(({ specValueName }) => specValueName).join(),
    }),
  )

/**
 * Other properties and other specs share this row. They differ in the function that loads their
 * values and in the pair of fields they fill; take always writes both fields of the pair, which
 * keeps ids and names in step.
 */
const values = (
  key: string,
  label: Text,
  load: typeof propertyValues,
  field: 'propertyValueIds' | 'specValueIds',
  names: 'propertyValueName' | 'specValueName',
) =>
  tree(
    key,
    label,
    names,
    (draft, { t }) => {
      // Pairs by position, as the colour and size rows do: the second id gets the second name.
      const known = draft[names].split(',')
      const ticked = draft[field].map((id, index) => ({ id, name: known[index] }))
      // The loader is passed on and not called here, so building the rows asks the server for
      // nothing.
      return valuesRequest(key, label, t, load, ticked)
    },
    (chosen) => ({
      [field]: chosen.map(({ id }) => Number(id)),
      [names]: chosen.map(({ name }) => name).join(),
    }),
  )

/** The rows of the search page by name, for the report that asks. */
const rows = (
  { type, ouId }: Report,
  [companies, shopsOfCompanies, areasOfCompanies] = placeFilters<SearchFields>({
    routeName: type,
    areaEndsShops: true,
    ouEndsAreas: true,
  }),
  specKey: 'id' | 'specValueCode' = type === 'ProductAnalysis' ? 'id' : 'specValueCode',
) =>
  ({
    companies,
    areasOfCompanies,
    shopsOfCompanies,
    manager: { kind: 'text', label: ['theaterGeneralManager', '战区总经理'], field: 'theaterGeneralManager' },
    leader: { kind: 'text', label: ['marketLeader', '市场负责人'], field: 'marketLeader' },
    customer: tree(
      'customer',
      ['Client', '客户'],
      'customerIdName',
      (_draft, { t }) => ({
        key: 'customer',
        title: t('chooseClient', '选客户'),
        type: 'post',
        url: basic('ContactCustomerManagement/GetCustomerPage'),
        queryKey: 'contactName',
        label: 'contactName',
        value: 'id',
        multiple: false,
        params: {
          ouId,
          contactWorkPropertyId: -1,
          url: 'biReportDay',
          skipCount: 0,
          maxResultCount: 999_999,
          serachKey: '',
          status: 1,
          serachKeyConfig: '',
          opAreaId: '',
          customerGradeid: '',
          customerClassid: '',
          customerCodeStr: '',
          customerTypeid: '',
        },
      }),
      (chosen) => ({ customerIds: ids(chosen), customerIdName: names(chosen) }),
      { isLocked: () => asker().isCustomer },
    ),
    theatre: tree(
      'areaParentId',
      theatre,
      'areaParentIdName',
      (_draft, { t }) => ({
        key: 'areaParentId',
        title: t('SelectBusinessRegion', '选业务地区'),
        type: 'post',
        url: basic('OpAreaManagement/GetTreeByOuId'),
        queryKey: 'name',
        label: 'name',
        value: 'id',
        childrenKey: 'childItems',
        levelNo: 1,
        multiple: false,
        params: { ouIds: ouId, RouteName: type },
      }),
      (chosen) => ({ areaParentIds: ids(chosen), areaParentIdName: names(chosen), opAreaIds: [], opAreaIdsName: '' }),
    ),
    areas: tree(
      'opAreaIds',
      ['BusinessArea', '业务地区'],
      'opAreaIdsName',
      ({ areaParentIds, opAreaIds }, { t }) => ({
        key: 'opAreaIds',
        title: t('SelectBusinessRegion', '选业务地区'),
        type: 'get',
        url: basic('OpAreaManagement/GetAllAdareaByOuid'),
        queryKey: 'name',
        label: 'areaName',
        value: 'id',
        multiple: true,
        ticked: opAreaIds,
        params: { ouIds: ouId[0], parentId: areaParentIds[0] },
      }),
      (chosen) => ({ opAreaIds: ids(chosen), opAreaIdsName: names(chosen) }),
      { missing: ({ areaParentIds }) => (areaParentIds.length ? undefined : theatre) },
    ),
    status: {
      kind: 'choice',
      label: ['shopStatus', '店铺状态'],
      field: 'shopStatus',
      options: [
        { value: 1, text: ['Enable', '启用'] },
        { value: 0, text: ['Disable', '停用'] },
      ],
    },
    shops: tree(
      'shop',
      ['shop', '店铺'],
      'shopName',
      ({ shopIds, shopName }, { t }) => ({
        key: 'shop',
        title: t('REPORT002', '选店铺'),
        type: 'post',
        url: basic('ShopManagement/GetAllForSelect'),
        queryKey: 'SearchKey',
        leftProp: 'shopCode',
        rightProp: 'shopName',
        multiple: true,
        ticked: tickedShops({ shopIds, shopName }),
        params: {
          routeName: type,
          ouIdList: ouId,
          SearchKey: '',
          shopTypeid: 0,
          opAreaIds: [],
          customerSupplierId: asker().isCustomer ? asker().customerId : 0,
        },
      }),
      (chosen) => ({
        shopIds: chosen.map(({ id }) => Number(id)),
        shopName: chosen.map(({ shopName }) => shopName).join(),
      }),
      { isLocked: ({ scope }) => scope.isStore },
    ),
    goods: { kind: 'text', label: ['productNameOrCode', '商品名称或编码'], field: 'productNameOrCode' },
    categories: tree(
      'category',
      ['CommodityCategories', '商品类目'],
      'categoryName',
      ({ categoryIds }, { t }) => ({
        key: 'category',
        title: t('chooseCategory', '选商品类目'),
        type: 'get',
        url: basic('CategoryManagement/GetListByCondition'),
        queryKey: 'SearchKey',
        ticked: categoryIds,
        label: 'categoryName',
        value: 'id',
        childrenKey: 'children',
        multiple: true,
        params: { SearchKey: '', Status: 1, SkipCount: 0, MaxResultCount: 99_999_999 },
      }),
      (chosen) => ({ categoryIds: ids(chosen), categoryName: names(chosen) }),
    ),
    category: tree(
      'category',
      ['CommodityCategories', '商品类目'],
      'categoryName',
      (_draft, { t }) => ({
        key: 'category',
        title: t('chooseCategory', '选商品类目'),
        type: 'get',
        url: basic('CategoryManagement/GetListByCondition'),
        queryKey: 'SearchKey',
        leftProp: 'categoryCode',
        rightProp: 'categoryName',
        params: { SearchKey: '', Status: 1 },
      }),
      ([chosen]) => ({ categoryIds: [Number(chosen.id)], categoryName: String(chosen.categoryName) }),
    ),
    brands: tree(
      'brand',
      ['Brand', '品牌'],
      'brandName',
      ({ brandIds, brandName }, { t }) => ({
        key: 'brand',
        title: t('chooseBrand', '选品牌'),
        type: 'get',
        url: basic('BrandManagement/GetAllForSelect'),
        queryKey: 'SearchKey',
        leftProp: 'brandCode',
        rightProp: 'brandName',
        multiple: true,
        params: { routeName: type },
        ticked: brandIds.map((id, index) => ({ id, brandName: brandName.split(',')[index] })),
      }),
      (chosen) => ({
        brandIds: chosen.map(({ id }) => Number(id)),
        brandName: chosen.map(({ brandName }) => brandName).join(),
      }),
    ),
    seasons: tree(
      'season',
      ['Season', '季节'],
      'seasonNames',
      ({ seasonIds, seasonNames }, { t }) => ({
        key: 'season',
        title: t('chooseSeason', '选季节'),
        type: 'get',
        url: basic('PropertyManagement/GetListPropertyAndValue'),
        leftProp: 'propertyValueCode',
        rightProp: 'propertyValueName',
        multiple: true,
        params: {
          propertyId: '',
          propertyCode: 'Season',
          propertyName: '',
          controlType: 1,
          required: '',
          status: 1,
          isBottom: '',
          sorting: '',
        },
        ticked: seasonIds.map((id, index) => ({ id, propertyValueName: seasonNames.split(',')[index] })),
      }),
      (chosen) => ({
        seasonIds: chosen.map(({ id }) => Number(id)),
        seasonNames: chosen.map(({ propertyValueName }) => propertyValueName).join(),
      }),
    ),
    products: tree(
      'product',
      ['goods', '商品'],
      'productIdName',
      ({ productIds, productIdName }, { t }) => ({
        key: 'product',
        title: t('chooseGoods', '选商品'),
        type: 'post',
        url: basic('ProductManagement/GetListByCondition'),
        queryKey: 'searchKey',
        leftProp: 'productCode',
        rightProp: 'productName',
        multiple: true,
        params: { searchKey: '', status: 1 },
        ticked: productIds.map((id, index) => ({ id, productName: productIdName.split(',')[index] })),
      }),
      (chosen) => ({
        productIds: chosen.map(({ id }) => Number(id)),
        productIdName: chosen.map(({ productName }) => productName).join(),
      }),
    ),
    colours: spec('colour', ['Colour', '颜色'], 'colorIds', 'colorNames', specKey),
    sizes: spec('size', ['goodsSize', '尺码'], 'sizeIds', 'sizeNames', specKey),
    properties: values(
      'propertyValueName',
      ['otherProperties', '其他属性'],
      propertyValues,
      'propertyValueIds',
      'propertyValueName',
    ),
    specs: values('specValueName', ['otherSpecs', '其他规格'], specValues, 'specValueIds', 'specValueName'),
    barCode: { kind: 'text', label: ['BarCode', '条码'], field: 'barCode' },
    productName: { kind: 'text', label: ['ProductName', '商品名称'], field: 'productName', most: 20 },
    productCode: { kind: 'text', label: ['ProductCode', '商品编码'], field: 'productCode', most: 20 },
    barcode: { kind: 'text', label: ['BarCode', '条码'], field: 'barcode', most: 20 },
  }) satisfies Record<string, Row>
/**
 * Taken from the keys of rows, which satisfies leaves exact. A misspelt name in the lists below
 * therefore fails to compile and does not turn into an undefined filter.
 */
type RowName = keyof ReturnType<typeof rows>

/**
 * The order is the order on the page. The theatre stands before the areas because the areas need
 * it: they are asked for by its first id, and choosing another theatre empties them.
 */
const whose: RowName[] = ['manager', 'leader', 'customer', 'theatre', 'areas']
/** Who works in a shop has no other to choose. */
const ofOthers: RowName[] = [...whose, 'status', 'shops']
/** What each report is searched by. One without a period asks for its own, and some take a year at most. */
const searches: Record<string, { rows: RowName[]; hasNoPeriod?: boolean; ofYear?: boolean }> = {
  biReportDayList: { rows: whose },
  orderTrackingReport: { rows: whose },
  changesInStoreInventory: { rows: [...whose, 'status', 'shops', 'goods'] },
  storeInventoryInquiry: { rows: [...whose, 'status', 'shops', 'goods', 'categories', 'colours', 'sizes', 'barCode'] },
  biStoreProfitReport: { rows: [...whose, 'status'], hasNoPeriod: true },
  Performancetargets: { rows: ['companies', 'areasOfCompanies', 'shopsOfCompanies'] },
  ProductAnalysis: {
    rows: ['shops', 'category', 'brands', 'seasons', 'properties', 'colours', 'sizes', 'specs'],
    ofYear: true,
  },
  retail_gros_profit_analysis: { rows: ['shops', 'category', 'brands', 'products'], ofYear: true },
  shopbiReportDayDetail: { rows: ['productName', 'productCode', 'barcode'], hasNoPeriod: true },
}

/**
 * The rows are built anew for each call, with the organisation and type of the report given, so a
 * caller whose organisation changes has to call again.
 */
export function searchOf(report: Report) {
  // A type without an entry gets no filters but still a period, since hasNoPeriod is then
  // undefined.
  const { rows: chosen, hasNoPeriod, ofYear } = searches[report.type] ?? { rows: [] }
  // The annotation widens the exact row types to Row, so that a row can be looked up by any name.
  const all: Record<RowName, Row> = rows(report)
  // A store user loses every row in ofOthers: of changesInStoreInventory only goods is left, and
  // of biReportDayList nothing. The row barcode appears only with goodsType 1, so
  // shopbiReportDayDetail has three rows then and two otherwise.
  const { isStore } = asker()
  return {
    filters: chosen
      .filter((name) => (name !== 'barcode' || report.goodsType === 1) && !(isStore && ofOthers.includes(name)))
      .map((name) => all[name]),
    hasPeriod: !hasNoPeriod,
    ofYear,
  }
}

/**
 * A function and not a constant, so that each search gets arrays of its own and two drafts can't
 * change each other. shopStatus starts as null because 0 is a real choice, 停用. barCode and barcode
 * are two fields: storeInventoryInquiry fills the first and shopbiReportDayDetail the second. A
 * field added to a row above needs its empty value here, as the rows call split and map on the
 * draft without checking.
 */
export const emptySearch = (): SearchFields => ({
  timeindex: 1,
  startTime: '',
  endTime: '',
  theaterGeneralManager: '',
  marketLeader: '',
  customerIds: [],
  customerIdName: '',
  areaParentIds: [],
  areaParentIdName: '',
  opAreaIds: [],
  opAreaIdsName: '',
  shopStatus: null,
  shopIds: [],
  shopName: '',
  productNameOrCode: '',
  categoryIds: [],
  categoryName: '',
  colorIds: [],
  colorNames: '',
  sizeIds: [],
  sizeNames: '',
  seasonIds: [],
  seasonNames: '',
  propertyValueIds: [],
  propertyValueName: '',
  specValueIds: [],
  specValueName: '',
  brandIds: [],
  brandName: '',
  productIds: [],
  productIdName: '',
  barCode: '',
  productCode: '',
  productName: '',
  barcode: '',
  ouIds: [],
  ouName: '',
  opAreaName: '',
})

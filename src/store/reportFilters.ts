const filters = () => ({
  timeindex: 1,
  startTime: '',
  endTime: '',
  theaterGeneralManager: '',
  marketLeader: '',
  customerIds: [] as number[],
  customerIdName: '',
  areaParentIds: [] as number[],
  areaParentIdName: '',
  opAreaIds: [] as number[],
  opAreaIdsName: '',
  shopStatus: null as number | null,
  shopIds: [] as number[],
  shopName: '',
  productNameOrCode: '',
  categoryIds: [] as number[],
  categoryName: '',
})

/** The filters that all business reports share: period, shops and goods. No page of this app reads them: see `src/reports`. */
export const reportFilters = () => ({
  searchPagesData: filters(),
  searchPagesDataCopy: {
    ...filters(),
    shopStatus: 1 as number | null,
    colorNames: '',
    colorIds: [] as number[],
    sizeNames: '',
    sizeIds: [] as number[],
  },
})

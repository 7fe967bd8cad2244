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

/** What the business reports share: one choice of time, shops and goods for all of them. */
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

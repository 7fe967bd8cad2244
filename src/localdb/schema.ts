type ColumnType = 'TEXT' | 'INTEGER'

export interface TableSchema {
  /** The columns of the unique key. */
  uniqueKeys?: string
  cols: Readonly<Record<string, ColumnType>>
  /** Further indexes by name, for look-ups that the unique key doesn't cover. */
  indexes?: Readonly<Record<string, string>>
}

/** Downloaded for work without a network. */
const masterData = {
  brand: {
    uniqueKeys: 'groupId, id',
    cols: { brandCode: 'TEXT', brandName: 'TEXT', id: 'INTEGER', groupId: 'INTEGER' },
  },
  commodityClass: {
    uniqueKeys: 'groupId, id',
    cols: {
      categoryCode: 'TEXT',
      categoryName: 'TEXT',
      id: 'INTEGER',
      categoryParentid: 'INTEGER',
      groupId: 'INTEGER',
    },
  },
  stock: {
    uniqueKeys: 'groupId, id',
    cols: {
      ouId: 'INTEGER',
      stockName: 'TEXT',
      id: 'INTEGER',
      stockCode: 'TEXT',
      stockTypeId: 'INTEGER',
      groupId: 'INTEGER',
    },
  },
  product: {
    uniqueKeys: 'groupId, skuId',
    cols: {
      skuId: 'INTEGER',
      skuCode: 'TEXT',
      barcode: 'TEXT',
      barcode1: 'TEXT',
      skuName: 'TEXT',
      productId: 'INTEGER',
      productCode: 'TEXT',
      productName: 'TEXT',
      brandId: 'INTEGER',
      categoryId: 'INTEGER',
      retailPrice: 'TEXT',
      groupId: 'INTEGER',
      ouIds: 'TEXT',
      uniqueMgt: 'TEXT',
      specName: 'TEXT',
      batchNo: 'TEXT',
      lotMgt: 'TEXT',
      validityMgt: 'TEXT',
      validDays: 'INTEGER',
      isCombine: 'TEXT',
      serviceProductEnabled: 'TEXT',
    },
    indexes: { idx_barcode_group: 'barcode COLLATE NOCASE, groupId' },
  },
} as const satisfies Record<string, TableSchema>

const countedLine = {
  barcode: 'TEXT',
  skuCode: 'TEXT',
  firstQty: 'INTEGER',
  skuId: 'INTEGER',
  billCode: 'TEXT',
  productName: 'TEXT',
  productCode: 'TEXT',
  productId: 'INTEGER',
  locationCode: 'TEXT',
  brandId: 'INTEGER',
  categoryId: 'INTEGER',
  firstLockingStatus: 'INTEGER',
  firstLockingPersonnel: 'TEXT',
  firstLockingTime: 'TEXT',
  retailPrice: 'TEXT',
  groupId: 'INTEGER',
  id: 'INTEGER',
  productUniqueCode: 'TEXT',
  uniqueMgt: 'TEXT',
  specName: 'TEXT',
  batchNo: 'TEXT',
  productionDate: 'TEXT',
  expirationDate: 'TEXT',
  lotMgt: 'TEXT',
  validityMgt: 'TEXT',
  validDays: 'TEXT',
  invQty: 'INTEGER',
  firstDiffQty: 'INTEGER',
  supplierName: 'TEXT',
  basProductPropertyRpcDtos: 'TEXT',
  isOffline: 'INTEGER',
} as const

const stocktaking = {
  stocktaking: {
    cols: {
      ouId: 'INTEGER',
      ouName: 'TEXT',
      id: 'INTEGER',
      billCode: 'TEXT',
      billDate: 'TEXT',
      invTime: 'TEXT',
      firstCountDate: 'TEXT',
      countStatusName: 'TEXT',
      stockName: 'TEXT',
      zoning: 'TEXT',
      firstCounter: 'TEXT',
      statusName: 'TEXT',
      createdTime: 'TEXT',
      firstQty: 'INTEGER',
      firstCheckStatus: 'INTEGER',
      planBillCode: 'TEXT',
      secondCountEnabled: 'TEXT',
      remark: 'TEXT',
      stockId: 'INTEGER',
      brandId: 'INTEGER',
      categoryId: 'INTEGER',
      isLocal: 'TEXT',
      groupId: 'INTEGER',
      firstChecker: 'TEXT',
      createrId: 'INTEGER',
    },
  },
  /** A counted line: one for each order, zone ('' outside zones), SKU and batch. */
  stocktakingDetail: {
    uniqueKeys: 'billCode, locationCode, skuId, batchNo',
    cols: countedLine,
    indexes: { idx_counted_barcode: 'barcode COLLATE NOCASE, billCode' },
  },
  /** The orders whose local lines have all been submitted, and haven't changed after that. */
  stocktakingSubmitRecord: { cols: { billCode: 'TEXT' } },
  stocktakingZoneRecord: {
    uniqueKeys: 'billCode, locationCode',
    cols: { billCode: 'TEXT', locationCode: 'TEXT', selected: 'INTEGER', frozen: 'INTEGER', summarized: 'INTEGER' },
  },
  /**
   * When it was last known that all pieces of an order that are only on this device belong to its present count, and
   * none to the previous one.
   */
  stocktakingRound: { uniqueKeys: 'billCode', cols: { billCode: 'TEXT', knownAt: 'INTEGER' } },
  /** The last submission of an order from this device, and how many of its pages the back end has accepted. */
  stocktakingSubmission: {
    uniqueKeys: 'billCode',
    cols: { billCode: 'TEXT', pages: 'INTEGER', taken: 'INTEGER', request: 'TEXT' },
  },
  /** The lines being sent, until the last page is accepted. */
  stocktakingSubmissionLine: {
    cols: countedLine,
    indexes: { idx_submission_bill: 'billCode', idx_submission_line: 'billCode, locationCode, skuId' },
  },
  /**
   * The part of each line that the back end has accepted from this device: the count at that time (null once it was deleted
   * here), and the number of pieces that it added there.
   */
  stocktakingSentLine: {
    uniqueKeys: 'billCode, locationCode, skuId, batchNo',
    cols: {
      billCode: 'TEXT',
      locationCode: 'TEXT',
      skuId: 'INTEGER',
      batchNo: 'TEXT',
      skuCode: 'TEXT',
      barcode: 'TEXT',
      firstQty: 'INTEGER',
      productUniqueCode: 'TEXT',
      taken: 'INTEGER',
    },
  },
} as const satisfies Record<string, TableSchema>

const stockData = {
  uniqueRecord: {
    uniqueKeys: 'groupId, skuId, productUniqueCode',
    cols: {
      groupId: 'INTEGER',
      ouId: 'INTEGER',
      stockId: 'INTEGER',
      skuId: 'INTEGER',
      skuCode: 'TEXT',
      barCode: 'TEXT',
      productUniqueCode: 'TEXT',
      inventoryStatus: 'INTEGER',
    },
    indexes: { idx_unique_code_group: 'productUniqueCode COLLATE NOCASE, groupId' },
  },
  batchRecord: {
    uniqueKeys: 'skuId, batchNo',
    cols: {
      ouName: 'TEXT',
      ouId: 'INTEGER',
      stockName: 'TEXT',
      stockId: 'INTEGER',
      barCode: 'TEXT',
      productCode: 'TEXT',
      productName: 'TEXT',
      skuSpec: 'TEXT',
      batchNo: 'TEXT',
      productionDate: 'TEXT',
      expirationDate: 'TEXT',
      validDays: 'INTEGER',
      inDate: 'TEXT',
      statusText: 'TEXT',
      status: 'INTEGER',
      skuId: 'INTEGER',
    },
  },
  /** When each kind of data was downloaded, for which warehouse and shop. */
  record: {
    cols: {
      tableName: 'TEXT',
      stockId: 'INTEGER',
      shopId: 'INTEGER',
      date: 'TEXT',
      beforeDate: 'TEXT',
      afterDate: 'TEXT',
    },
  },
} as const satisfies Record<string, TableSchema>

interface Work {
  /** The kind's column names for the job's id and the size. */
  id: string
  size: 'size' | 'sizeName'
  /** The last column of its lines, where that isn't `productSpec`. */
  lastColumn?: 'checkTime' | 'productSpec'
  /** Packed goods are counted once more. */
  isReview?: boolean
}

/** The kinds of scan work. */
export const scanWork = {
  saleOutbound: { id: 'dnId', size: 'sizeName' },
  salesReturnIn: { id: 'rtoId', size: 'sizeName' },
  saleOutboundReview: { id: 'dnId', size: 'sizeName', isReview: true },
  purchaseStockIn: { id: 'arrivalOrderId', size: 'sizeName', lastColumn: 'checkTime' },
  purchaseReturnOutbound: { id: 'returnOrderId', size: 'sizeName' },
  allocationOutbound: { id: 'applicationId', size: 'size' },
  otherOutbound: { id: 'otherOutId', size: 'size' },
  transferStockIn: { id: 'transferId', size: 'size' },
  otherInbound: { id: 'otherinId', size: 'size' },
} as const satisfies Record<string, Work>

export type ScanWork = keyof typeof scanWork
/** The column with what was counted here. */
export const qtyColumnOf = (work: ScanWork) => ('isReview' in scanWork[work] ? 'reviewQty' : 'pickQty')

type ScanWorkTable = `${ScanWork}Scan${'Detail' | 'Cache' | 'Unique'}`

/** The lines of the source bill, the scanned quantities, and the unique codes. */
function scanWorkTables(kind: ScanWork): [string, TableSchema][] {
  const { id: billKey, size: sizeColumn, lastColumn = 'productSpec', isReview }: Work = scanWork[kind]
  // Two batches of a SKU are two lines.
  const uniqueKeys = `${billKey}, skuId, batchNo`
  const goods = {
    [billKey]: 'INTEGER',
    skuId: 'INTEGER',
    productId: 'INTEGER',
    unitId: 'INTEGER',
    batchNo: 'TEXT',
  } as const
  const names = { productCode: 'TEXT', productName: 'TEXT', colorName: 'TEXT', [sizeColumn]: 'TEXT' } as const
  const quantities = { qty: 'INTEGER', pickQty: 'INTEGER' } as const
  const reviewed: TableSchema['cols'] = isReview ? { reviewQty: 'INTEGER' } : {}
  return [
    [
      `${kind}ScanDetail`,
      {
        uniqueKeys,
        cols: {
          ...goods,
          barCode: 'TEXT',
          ...names,
          [lastColumn]: 'TEXT',
          ...quantities,
          uniqueMgt: 'TEXT',
          lotMgt: 'TEXT',
        },
      },
    ],
    [
      `${kind}ScanCache`,
      { uniqueKeys, cols: { ...goods, ...names, productSpec: 'TEXT', barCode: 'TEXT', ...quantities, ...reviewed } },
    ],
    [
      `${kind}ScanUnique`,
      {
        uniqueKeys: `${uniqueKeys}, productUniqueCode`,
        cols: { [billKey]: 'INTEGER', skuId: 'INTEGER', batchNo: 'TEXT', productUniqueCode: 'TEXT' },
      },
    ],
  ]
}

const rfid = {
  productUniqueCodeRfid: {
    cols: {
      billCode: 'TEXT',
      billType: 'INTEGER',
      productUniqueCode: 'TEXT',
      status: 'INTEGER',
      skuId: 'INTEGER',
      locationCode: 'TEXT',
    },
  },
} as const satisfies Record<string, TableSchema>

const scanJobs = {
  /** A job's state beside its lines and counts. */
  scanJob: {
    uniqueKeys: 'work, billId',
    cols: {
      work: 'TEXT',
      billId: 'INTEGER',
      /** The version of the bill whose lines are stored. Empty until all of them are. */
      linesOf: 'TEXT',
      /** "sent": the outcome is unknown. "done": the counts belong to the bill that was created from them. */
      submission: 'TEXT',
      billCode: 'TEXT',
    },
  },
  /** The scans whose pieces are in the counts of this database, for as long as their codes may still be stored as waiting. */
  countedScan: {
    uniqueKeys: 'page, at, code',
    cols: { page: 'TEXT', at: 'INTEGER', code: 'TEXT' },
  },
} as const satisfies Record<string, TableSchema>

const namedTables = { ...masterData, ...stocktaking, ...stockData, ...scanJobs, ...rfid }
type NamedTable = keyof typeof namedTables

/** All tables, in the order in which they are migrated. */
export const tableSchemas: Readonly<Record<TableName, TableSchema>> = {
  ...masterData,
  ...stocktaking,
  ...stockData,
  ...(Object.fromEntries((Object.keys(scanWork) as ScanWork[]).flatMap(scanWorkTables)) as Record<
    ScanWorkTable,
    TableSchema
  >),
  ...scanJobs,
  ...rfid,
}

export type TableName = NamedTable | ScanWorkTable

/** A table's columns. The tables for scan work are used by shared code, so theirs are checked at run time. */
export type Column<T extends TableName> = T extends NamedTable ? keyof Row<T> & string : string

type Cell<Type> = Type extends 'INTEGER' ? number : string

/**
 * A stored row. Booleans are the texts "true" and "false", lists are joined by commas. In any column, a missing value may be
 * null, '' or the text "null": read quantities and booleans with `safeJsonParse`.
 */
export type Row<T extends TableName> = T extends NamedTable
  ? {
      -readonly [K in keyof (typeof namedTables)[T]['cols']]: Cell<(typeof namedTables)[T]['cols'][K]>
    } & (T extends 'stocktakingDetail' ? { DID: number } : unknown)
  : Record<string, string | number>

/** A table's definition. Only known names are accepted, since they become part of SQL. */
export function schemaOf(table: TableName, complaint = '表名不正确'): TableSchema {
  if (!Object.hasOwn(tableSchemas, table ?? '')) throw new Error(complaint)
  return tableSchemas[table]
}

/** Lines of a count also have an id of their own, `DID`. */
export const hasDid = (table: string) => table === 'stocktakingDetail'

import { serverTime } from '@/common'
import type { BillHeader } from '@/bills/bill'
import type { Status } from '@/bills/review'
import type { Scope } from '@/store'
import { movesStock, type SaleKey, type SaleKind } from './kinds'

type Id = number | ''

/** The fields in the header of every wholesale bill; the back end's other fields travel with it. */
export interface SaleHeader extends BillHeader {
  status: Status
  saleOuId: number
  saleOuName?: string
  stockOuId: number
  stockOuName?: string
  stockId: Id
  stockName: string
  customerId: Id
  customerName: string
  financeOuId?: Id
  financeClassId?: Id
  /** The bills that it was made of, with commas between them. */
  sbillNo?: string
  /** Goods can only be added at the wholesale (11) or the retail price (12). */
  priceModeId?: Id
  /** 0 by the discount, 1 by the settlement price, 2 by the amount. */
  amountComputationModeId?: Id
  /** 0 includes the tax. */
  taxComputationModeId?: Id
  currencyId?: Id
  currencyName?: string
  targetCurrencyId?: number
  exrateValue?: Id
  exrateModeId?: number
  setPriceDecimalPlaces?: Id
  setAmountDecimalPlaces?: Id
  /** 2: direct sales. */
  saleTypeId?: Id
  returnTypeName?: string
  /** 1: its stock isn't looked at. */
  sourceType?: number
  /** The day of an order, of a shipment, of a return. */
  deliveryDate?: string
  dnDate?: string
  returnDate?: string
  activityId?: number
  activityName?: string
  /** Where goods go to: each kind has one of these records. */
  consignee?: Address | null
  saleDnDelivery?: Address | null
  saleRtoDelivery?: Address | null
  saleSoContracts?: object[] | null
  saleSoAttachments?: object[] | null
  /** What a change order changes (1: the pieces), why, and of which order. */
  changeFieldId?: Id
  changeFieldName?: string
  responsibilityAttributionName?: string
  sBillCode?: string
}

const of = (value: unknown, names: string) => Object.fromEntries(names.split(' ').map((name) => [name, value]))
const texts = (names: string) => of('', names)
const zeros = (names: string) => of(0, names)

const address = () =>
  texts('adAreaLevel1 adAreaLevel2 adAreaLevel3 adAreaLevel4 completeAddress transportMethodId logisticsId')
const amounts = 'orgSettlementAmount settlementAmount orgTaxSettlementAmount taxSettlementAmount'

/** The delivery fields of a new bill. */
export const blankDelivery: Record<string, () => Record<string, unknown>> = {
  consignee: () => ({ ...texts('consignee consigneePhone'), ...address() }),
  saleDnDelivery: () => ({ ...texts('contactPerson phone'), ...address() }),
  saleRtoDelivery: () => ({
    rtoId: 0,
    id: 0,
    ...texts('contactPerson phone'),
    ...address(),
    logisticsId: 0,
    transportMethodId: 0,
  }),
}

/** An order has exactly one contract row. */
export const contractOf = (soId: number) => ({ id: 0, soId, contractNote: '' })

const blankFieldsByKind: Record<SaleKey, () => Record<string, unknown>> = {
  soldOrder: () => ({
    ...texts(
      'deliveryDate saleTypeId saleTypeName priceModeId currencyId currencyName exrateValue settlementModeId paymentTermId paymentTermName saleEmployeeId saleEmployeeName financeOuName',
    ),
    ...zeros('amountComputationModeId targetCurrencyId taxComputationModeId downPayment'),
    exrateModeId: 1,
    consignee: blankDelivery.consignee(),
    saleSoDtls: [],
    saleSoContracts: [contractOf(0)],
    saleSoAttachments: [],
  }),
  // A shipment is always made of orders, which bring the other fields.
  soldShipment: () => ({ saleDnDelivery: blankDelivery.saleDnDelivery() }),
  soldOutStock: () => ({
    ...texts('priceModeId currencyId currencyName inspector deptId deptName'),
    ...zeros(
      `amountComputationModeId taxComputationModeId exrateValue qty canDeliveryQty taxAmount setPriceDecimalPlaces setAmountDecimalPlaces ${amounts}`,
    ),
    invDoDtls: [],
    deleteDtlIds: [],
    invDoUniques: [],
    deleteInvDoUniqueIds: [],
  }),
  salesReturnOrder: () => ({
    ...texts('returnDate returnType returnTypeName priceModeId currencyId'),
    ...zeros(
      'amountComputationModeId exrateValue targetCurrencyId taxComputationModeId setPriceDecimalPlaces setAmountDecimalPlaces themeId',
    ),
    exrateModeId: 1,
    saleTypeId: 1,
    saleRtoDelivery: blankDelivery.saleRtoDelivery(),
    saleRtoDtls: [],
    deleteDtlIds: [],
    saleRtoAttachments: [],
  }),
  soldReturnInStock: () => ({
    ...texts('sbillNo inspector'),
    ...zeros(
      `deptId amountComputationModeId priceModeId currencyId taxComputationModeId exrateValue qty setPriceDecimalPlaces setAmountDecimalPlaces ${amounts}`,
    ),
    invRtoInboundDtls: [],
    deleteDtlIds: [],
    invRtoInboundUniques: [],
    deleteInvRtoInboundUniqueIds: [],
  }),
  saleSoChange: () => ({
    ...texts('sBillCode responsibilityAttributionId responsibilityAttributionName changeFieldId changeFieldName'),
    saleSoChangeDtls: [],
    deleteDtlIds: [],
  }),
}

/**
 * The header of a new bill: with the user's organisation and customer, and for goods that move the warehouse of the user's
 * shop.
 */
export function newHeader(
  kind: SaleKind,
  { ouId, ouName, isCustomer, shop }: Scope,
  customer?: { id: number; contactName: string },
): SaleHeader {
  return {
    id: 0,
    status: '',
    billDate: serverTime(),
    saleOuId: ouId,
    saleOuName: ouName,
    stockOuId: ouId,
    stockOuName: ouName,
    remark: 'APP生成',
    ...texts(
      'billCode manualCode stockId stockName customerId customerName financeOuId financeClassId financeClassName',
    ),
    ...blankFieldsByKind[kind.pageKey](),
    ...(isCustomer && customer && { customerId: customer.id, customerName: customer.contactName }),
    ...(shop && movesStock(kind) && { stockId: shop.stockId, stockName: shop.stockName }),
  } as SaleHeader
}

/** Resets the terms that came with the last customer to those of a new bill, because the next may have none. */
export function withoutTerms({ pageKey }: SaleKind): Partial<SaleHeader> {
  const first = blankFieldsByKind[pageKey]()
  const brought = ['paymentTermId', 'paymentTermName', 'amountComputationModeId'].filter((field) => field in first)
  return Object.fromEntries(brought.map((field) => [field, first[field]]))
}

/** A customer's address, as the back end spells it. */
export type Address = Record<string, unknown>

/** Copies an address into the header's delivery record. Fields that the address doesn't have are emptied. */
export function deliveryFrom({ delivery }: SaleKind, header: SaleHeader, from: Address): Partial<SaleHeader> {
  if (!delivery) return {}
  const { key, contact, phone } = delivery
  const text = (name: string) => [name, from[name] || ''] as const
  const number = (name: string) => [name, from[name] || 0] as const
  return {
    [key]: {
      ...header[key],
      [contact]: from.contactPerson || '',
      [phone]: from.phone || '',
      consigneeStockId: from.stockId || 0,
      ...Object.fromEntries([
        ...[
          'completeAddress',
          'transportMethodName',
          'logisticsName',
          'adAreaLevel1',
          'adAreaLevel2',
          'adAreaLevel3',
        ].map(text),
        ...['transportMethodId', 'logisticsId'].map(number),
      ]),
    },
  }
}

/** Clears the logistics company: each stock organisation has its own. */
export const withoutLogistics = ({ delivery }: SaleKind, header: SaleHeader): Partial<SaleHeader> =>
  delivery ? { [delivery.key]: { ...header[delivery.key], logisticsId: '', logisticsName: '' } } : {}

/** Where goods go to, in one line; empty when nobody has said it. */
export function deliveryText({ delivery }: Pick<SaleKind, 'delivery'>, header: SaleHeader) {
  const record = (delivery && header[delivery.key]) || {}
  const areas = [1, 2, 3].map((level) => record[`adAreaLevel${level}`]).filter((area) => typeof area === 'string')
  return [
    record[delivery?.contact ?? ''],
    record[delivery?.phone ?? ''],
    `${areas.join('')} ${record.completeAddress ?? ''}`.trim(),
  ]
    .filter(Boolean)
    .join(' ')
}

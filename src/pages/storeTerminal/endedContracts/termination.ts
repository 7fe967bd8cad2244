import { addressOf } from '@/storeTerminal'
import { call, messageOf, ServerError, showError } from '@/api'
import { stored } from '@/platform'
import { orNothing } from '@/changes'
import { kept } from '@/store'
import type { Application, ApplicationKind } from '@/storeTerminal'

/** The accounts in which a customer's balances stand; `isAll` when head office has settled all three. */
const accList = stored<{ accCode: { paraValue: string; paraCode: string }[]; isAll: boolean }>('accList', {
  in: 'session',
  until: 'signOut',
})

const accounts = {
  DZ00005: { field: 'cashDeposit', name: '保证金' },
  DZ00006: { field: 'specialPayment', name: '专款' },
  DZ00007: { field: 'goodsPayment', name: '货款' },
} as const
const codes = Object.keys(accounts) as (keyof typeof accounts)[]

export async function setSysPar() {
  const parameters = await call.post<{ paraValue: string; paraCode: string }[] | null>(
    'basicPort',
    'BasParaConfig/GetParasByCodes',
    { paraCodes: ['DZ00006', 'DZ00007', 'DZ00005'], ouId: kept.ouId.get() },
    { quiet: true },
  )
  const accCode = (parameters ?? [])
    .filter(({ paraValue }) => paraValue)
    .map(({ paraValue, paraCode }) => ({ paraValue, paraCode }))
  accList.set({ accCode, isAll: codes.every((code) => accCode.some(({ paraCode }) => paraCode === code)) })
}

/** A customer who leaves the chain, with the remaining balances. */
export interface Termination extends Application {
  customerId: number
  cashDeposit: number
  specialPayment: number
  goodsPayment: number
  saleAmount: number
  terminateReason: string
  custTerminateReqAtts: object[]
}

export interface Leaving {
  custId: number
  customerCode: string
  customerName: string
  ouId: number
  ouName: string
  ouCode: string
}

const noAccounts = '系统参数DZ00005/DZ00006/DZ00007未设置对应账务类别,专款、货款、保证金获取失败！'

interface Balance {
  successlist?: { accAmout: number }[] | null
  errmsg?: string
}

/**
 * The balance of a customer on one account. The finance service answers without an envelope; others in its place may use
 * one.
 */
async function balanceOf(name: string, account: object) {
  const reply = await call.post<(Balance & { success?: boolean; result?: Balance | null }) | null>(
    'sale',
    'Erp/GetAccAmoutForErp',
    account,
    { unwrap: 'body' },
  )
  const { successlist, errmsg } = reply?.result ?? reply ?? {}
  if (reply?.success === false || !successlist?.length) throw new ServerError(name + (errmsg || messageOf(reply) || ''))
  return Number(successlist[0].accAmout)
}

/**
 * For figures that the customer's page can do without: if the service refuses one, the user is told why, and it is 0.
 * Without any answer the page fails, and offers to try again.
 */
const orZero = async (asked: Promise<number>) => (await orNothing(asked, showError)) ?? 0

/** The customer's balances in the ERP. A customer who never paid a deposit has no account for it, which counts as 0. */
async function balancesOf({ custId, customerCode, ouId, ouCode }: Leaving): Promise<Partial<Termination>> {
  if (!accList.get()?.isAll) await setSysPar()
  const { accCode, isAll } = accList.get()!
  if (!isAll) throw new ServerError(noAccounts)
  const [saleAmount, ...balances] = await Promise.all([
    orZero(
      call.post<number>('retailPort', 'SdOnDutyInquiry/GetShopOrCustomerShopActualPayamount', { customerId: custId }),
    ),
    ...accCode.map(async ({ paraCode, paraValue }) => {
      const { field, name } = accounts[paraCode as keyof typeof accounts]
      const account = {
        ouId,
        ouCode,
        accountCode: paraValue,
        vendcustCode: customerCode,
        isBondaAccout: paraCode === 'DZ00005' ? 1 : 0,
      }
      return [field, await orZero(balanceOf(name, account))] as const
    }),
  ])
  return { saleAmount, ...Object.fromEntries(balances) }
}

export function termination(leaving: Leaving, isNew: boolean): ApplicationKind<Termination> {
  let balances: Partial<Termination> = {}
  return {
    service: 'CustTerminateReqManager',
    moduleUrl: 'custCancellingApplyPage',
    title: ['custCancellingApply', '客户解约申请'],
    attachments: { field: 'custTerminateReqAtts', ownerField: 'terminateReqId' },
    async prepare() {
      if (isNew) balances = (await orNothing(balancesOf(leaving), showError)) ?? {}
    },
    blank: () => ({
      ouId: Number(kept.ouId.get()),
      customerId: leaving.custId,
      cashDeposit: 0,
      specialPayment: 0,
      goodsPayment: 0,
      saleAmount: 0,
      terminateReason: '',
      custTerminateReqAtts: [],
      id: 0,
      ...balances,
    }),
    complete: async ({ custTerminateReqAtts }) => ({ custTerminateReqAtts: custTerminateReqAtts ?? [] }),
    nameOf: ({ customerName }) => leaving.customerName || customerName || '',
    alike: ({ customerId }) => ({ customerIds: [customerId] }),
    rows: () => [
      {
        kind: 'text',
        label: ['terminateReason', '解约原因'],
        field: 'terminateReason',
        long: true,
        isRequired: () => true,
        missing: ['terminateReasonMissing', '解约原因不能为空'],
      },
    ],
  }
}

export interface CustomersShop {
  id: number
  shopName: string
  openingDate?: string
  shopAddress: string
}
/** The shops that the customer still runs. The application works without them, too. */
export async function shopsOf(customerSupplierId: number): Promise<CustomersShop[]> {
  try {
    const { items } = await call.post<{ items: (CustomersShop & { adAreaIdFullName?: string | null })[] | null }>(
      'basicPort',
      'ShopManagement/GetAllShops',
      { customerSupplierId, status: 1, skipCount: 0, maxResultCount: 9999, RouteName: 'shop' },
    )
    return (items ?? []).map(({ adAreaIdFullName, shopAddress, ...shop }) => ({
      ...shop,
      shopAddress: addressOf(adAreaIdFullName, shopAddress),
    }))
  } catch (error) {
    showError(error)
    return []
  }
}

import { dayOf } from '../world/clock'
import { branches } from '../world/branches'
import { customerKind } from '../masterData/contacts'
import { create } from '../masterData/engine'
import { asking, newRows, applyPassedApplications, type Application } from '../masterData/approvals'
import type { Fields, Request } from '../service'
import { customers } from '../world/customers'
import { closingKind, customerApplicationKind, terminationKind } from './applications'

/** The effects of a passed application, other than a new shop. */
const effects: Application[] = [
  {
    kind: customerApplicationKind,
    apply(bill, request) {
      const contactName = String(bill.customerName)
      const contactCode = String(bill.customerCode || `KH-${bill.id}`)
      if (customers(request.world).some((one) => one.contactName === contactName || one.contactCode === contactCode))
        return
      const record = {
        contactName,
        contactCode,
        contactFullName: contactName,
        ouId: bill.ouId,
        // The application numbers the natures of a shop, from 0 on.
        contactWorkPropertyId: [Math.min(Number(bill.contactWorkPropertyid) + 1 || 1, 4)],
        opAreaId: bill.opAreaId,
        customerClassid: Number(bill.customerClassid) || 2,
        priceMode: 11,
        taxComputationMode: 0,
        operatingStatus: 2,
        status: 1,
        contactPerson: String(bill.manager ?? ''),
        phone: String(bill.phone ?? ''),
        completeAddress: String(bill.completeAddress ?? ''),
        contactBanks_ChildTable: [
          {
            settlementCurrencyId: Number(bill.currencyId) || 1,
            amountComputationMode: Number(bill.amountComputationMode ?? 1),
            isDefault: true,
          },
        ],
        contactProperty: newRows(bill.custReqPropertys),
      }
      const { id: customerId } = create(customerKind, asking(request, record))
      const { world } = request
      for (const { shopId } of bill.custReqShops as Fields[]) {
        for (const shop of world.shops) if (shop.id === Number(shopId)) shop.customerSupplierId = customerId
        for (const branch of branches(world)) if (branch.id === Number(shopId)) branch.customerId = customerId
      }
    },
  },
  {
    kind: closingKind,
    isDue: ({ planCloseShopDate }) => Date.parse(String(planCloseShopDate)) <= Date.now(),
    apply({ shopId }, { world }) {
      const branch = branches(world).find(({ id }) => id === Number(shopId))
      if (branch) branch.closed = Math.min(branch.closed, dayOf(Date.now()))
      const record = world.shops.find(({ id }) => id === Number(shopId))
      if (record) Object.assign(record, { status: 0, operatingStatus: 4 })
    },
  },
  {
    kind: terminationKind,
    apply({ customerId }, { world }) {
      const customer = customers(world).find(({ id }) => id === Number(customerId))
      if (customer) customer.status = 0
    },
  },
]

/** Lets applications take effect that were passed in the meantime. Called when somebody loads shops or customers. */
export const applyDueApplications = (request: Request) =>
  effects.forEach((effect) => applyPassedApplications(request, effect))

/*
 * Connects the supplier form with its services: blank record, loading, saving, search for equal
 * codes and removal. Loading merges two answers and spreads the properties defined by head office
 * into plain fields; saving gathers them again into `contactProperty`. The definitions are read
 * from a ref at each call, so those that arrive later are still used.
 */
import type { Ref } from 'vue'
import { call } from '@/api'
import { gatherProperties, getProperties, spreadProperties, type PropertyDefinition, type RecordKind } from '@/records'
import { kept } from '@/store'

export interface Supplier {
  id: number
  ouId: number
  contactCode: string
  contactName: string
  contactWorkPropertyId: number[]
  contactAttachments: object[]
  [field: string]: unknown
}

const path = (method: string) => `ContactSupplierManagement/${method}`

/**
 * A function and not a constant: each call reads the organisation kept at that moment and makes
 * new arrays, so no two records share them. Its keys also decide which fields are sent, so a new
 * field to be saved belongs here.
 */
const blank = (): Supplier => ({
  id: 0, ouId: Number(kept.ouId.get()), ouId_OuName: kept.ouName.get() ?? '', contactCode: '', contactName: '', contactFullName: '', mnemonic: '',
  supplierTypeid: 0, contactTypeIdTValue: '', supplierClassid: 0, contactClassId_ClassName: '', supplierGradeid: 0, contactGradeIdName: '',
  contactWorkPropertyId: [], contactWorkPropertyIdTValue: '', isSupplier: 0, isCustomer: 0, paymentTermId: 0, paymentTermName: '', priceMode: 0, priceModeName: '',
  taxComputationMode: 0, taxComputationModeName: '', taxCode: '', taxRate: 0, creditMgt: true, opAreaId: 0, opAreaId_AreaName: '', adAreaId: 0, adAreaId_AreaName: '', regAddress: '',
  status: 0, statusTValue: '', stockId: 0, ficaOuId: 0, ficaOuId_OuName: '', legalPerson: '', manager: '', phone: '', remark: '',
  contactBanks_ChildTable: [], contactAddress_ChildTable: [], contactOu_ChildTable: [], contactProperty: [], contactAttachments: [],
})

/** What is sent: these fields, whatever else the answer had. */
const sentFields = [...Object.keys(blank()), 'customIsZeroTaxRate']

/** A supplier, with the properties that head office asks for. */
export function supplierKind(properties: Readonly<Ref<PropertyDefinition[]>>): Pick<RecordKind<Supplier>, 'blank' | 'load' | 'create' | 'update' | 'alike' | 'remove'> {
  function sent(supplier: Supplier) {
    // Only undefined is left out; 0, false and empty text are real values and go along.
    const fields = Object.fromEntries(sentFields.filter((name) => supplier[name] !== undefined).map((name) => [name, supplier[name]]))
    // Comes last to replace the `contactProperty` copied from the record with the values now in
    // the form.
    return { ...fields, contactProperty: gatherProperties(properties.value, supplier, { contactId: supplier.id }) }
  }
  return {
    blank: () => ({ ...blank(), ...spreadProperties(properties.value) }),
    async load(id) {
      const supplier = await call.get<Supplier>('basicPort', path('Get'), { id })
      const details = await call.get<Record<string, object[]>>('basicPort', path('GetContactDetail'), { id })
      // The order matters: what is set after the spreads wins over the fields of the first answer.
      // The service names the addresses `contactAddresses_ChildTable`, the form
      // `contactAddress_ChildTable`. Missing tables become empty arrays.
      return {
        ...supplier, ...spreadProperties(properties.value, details.contactProperty as Record<string, unknown>[]), contactClassId_ClassName: supplier.customerGradeidName,
        contactAttachments: details.basContactAttachmentDtos ?? [], contactOu_ChildTable: details.contactOu_ChildTable ?? [],
        contactBanks_ChildTable: details.contactBanks_ChildTable ?? [], contactAddress_ChildTable: details.contactAddresses_ChildTable ?? [],
      }
    },
    create: (supplier) => call.post('basicPort', path('Create'), sent(supplier)),
    update: (supplier) => call.put('basicPort', path('Update'), sent(supplier)),
    // Gives the ids of suppliers with this code in the same organisation, among the first 20
    // answers. A saved supplier can find itself here, so the caller has to allow for its own id.
    async alike({ contactCode, ouId }) {
      const { items } = await call.post<{ items: Supplier[] }>('basicPort', path('GetAllSupplier'), { contactCode, ouIds: [ouId], routeName: 'supplier', SkipCount: 0, MaxResultCount: 20 })
      // Keeps exact matches only: for "A1" an answer of "A10" is dropped.
      return items.filter((other) => other.contactCode === contactCode).map(({ id }) => id)
    },
    // The service removes in batches, so the single supplier is wrapped in an array.
    remove: ({ id, ouId }) => call.post('basicPort', path('BatchDelete'), [{ id, ouId }]),
  }
}

export const supplierProperties = () => getProperties(3)

import { serviceUrl, type Text } from '@/api'
import type { PickFilter } from '@/lists'
import { asker } from '@/reports/whose'
import { useScope } from '@/store'

/** The fields for an organisation and one of its shops, whose accounts are meant. Each list has other names for them. */
interface Names<Q> {
  ouId: keyof Q
  ouName: keyof Q
  shopId: keyof Q
  shopName: keyof Q
}
const isOwn = () => asker().isStore
const choose = (t: (key: string, text: string, ...values: string[]) => string, what: Text) =>
  t('selectSomething', '选{0}', t(...(what as [string, string])))
const organisation: Text = ['Ou', '组织']
const shopText: Text = ['Shop', '店铺']

/** A store's user always gets that store, whatever else is chosen. */
export function ownShop() {
  const { ouId, ouName } = useScope()
  const { isStore, shop } = asker()
  return { ouId, ouName, shopIds: isStore && shop ? [shop.id] : [], shopName: (isStore && shop?.name) || '' }
}

/** A customer's user chooses among the customer's shops. Without a choice, all of them are included. */
export function shopFilters<Q extends object>(
  { ouId, ouName, shopId, shopName }: Names<Q>,
  alsoOu: (keyof Q)[] = [],
): PickFilter<Q>[] {
  return [
    {
      kind: 'pick',
      key: 'ou',
      label: organisation,
      ids: ouId,
      names: ouName,
      required: true,
      isLocked: () => isOwn() || asker().isCustomer,
      request: (_query, { t }) => ({
        key: 'ou',
        title: choose(t as never, organisation),
        leftProp: 'ouCode',
        rightProp: 'ouName',
        type: 'get',
        queryKey: 'SearchKey',
        multiple: false,
        url: serviceUrl('basicPort', 'OuManagement/GetOusByTypePage'),
        params: { OuType: 2, SearchKey: '', FilterStatus: false, SkipCount: 0, MaxResultCount: 20 },
      }),
      take: ([row]) =>
        ({
          ...Object.fromEntries([ouId, ...alsoOu].map((name) => [name, [Number(row.id)]])),
          [ouName]: row.ouName,
          [shopId]: [],
          [shopName]: '',
        }) as Partial<Q>,
    },
    {
      kind: 'pick',
      key: 'shop',
      label: shopText,
      ids: shopId,
      names: shopName,
      isLocked: isOwn,
      request: (query, { t }) => ({
        key: 'shop',
        title: choose(t as never, shopText),
        leftProp: 'shopCode',
        rightProp: 'shopName',
        type: 'post',
        queryKey: 'SearchKey',
        multiple: false,
        url: serviceUrl('basicPort', 'ShopManagement/GetAllForSelect'),
        params: {
          routeName: 'buyoutBalance',
          ouIdList: query[ouId],
          SearchKey: '',
          opAreaIds: [],
          status: 1,
          SkipCount: 0,
          MaxResultCount: 20,
          ...(asker().isCustomer && { customerSupplierId: asker().customerId }),
        },
      }),
      take: ([row]) => ({ [shopId]: [Number(row.id)], [shopName]: row.shopName }) as Partial<Q>,
    },
  ]
}

/** A shop's orders can only be requested once the shop is known. A customer has few, and needs no shop. */
export const needsShop = (shopIds: number[] | undefined) =>
  shopIds?.length || asker().isCustomer ? undefined : shopText

import { among, fitting, like, readList, pageOf, sorted, withStatus } from '../../engine/list'
import { finds, mustHaveMenu } from '../../engine/menus'
import { worksFor } from '../../engine/ownership'
import { findRecord, recordCalls, recordOf } from '../../masterData/engine'
import { staffKind } from '../../masterData/people'
import { paged, service, type Request } from '../../service'
import { employees, staffName, type Employee } from '../../world/employees'
import { stocks } from '../../world/stocks'
import { itemOf } from '../../masterData/dataDictionary'
import { deptName } from './DeptManagement'

const typeName = (id: number) => itemOf('employeeType', id)?.itemName ?? ''
const isOffered = ({ status, enableStatus }: Employee) => !!Number(status) && !!Number(enableStatus)

/** An employee with shops, warehouses and kinds of work, as the employee's page loads it. */
function wholeRecord(employee: Employee, { world }: Pick<Request, 'world'>) {
  const { id, ouId, deptId, shopIds, typeIds, stockIds } = employee
  const employeeShops = shopIds.flatMap((shopId) => {
    const shop = world.shops.find((one) => one.id === shopId)
    return shop
      ? [
          {
            id: id * 100 + shopId,
            employeeId: id,
            employeeTypeId: typeIds.includes(5) ? 5 : typeIds[0],
            ouId,
            shopId,
            shopId_ShopName: shop.shopName,
            isDefault: false,
          },
        ]
      : []
  })
  const defaults = {
    moblieAreaCode: '86',
    sex: 0,
    birthday: '3000-12-31T00:00:00Z',
    remark: '',
    applyScopeId: 0,
    employeeShops,
    employeeTypes: typeIds.map((employeeTypeid) => ({
      id: id * 100 + employeeTypeid,
      employeeId: id,
      employeeTypeid,
      isDefault: false,
    })),
    employeeStocks: stockIds.map((stockId, index) => ({
      id: id * 100 + stockId,
      employeeId: id,
      ouId,
      stockId,
      isDefault: !index,
    })),
  }
  const {
    shopIds: _shops,
    typeIds: _types,
    stockIds: _stocks,
    ...record
  } = { ...defaults, ...(employee.sent ? recordOf(staffKind, employee) : employee) }
  return {
    ...record,
    ouName: world.group.ouName,
    deptName: deptName(deptId),
    employeeType: typeIds.map(typeName),
    statusTValue: Number(employee.status) ? '在职' : '离职',
    enableStatusTValue: Number(employee.enableStatus) ? '启用' : '停用',
    employeeShopNames: world.shops
      .filter(({ id: shopId }) => shopIds.includes(shopId))
      .map(({ shopName }) => shopName)
      .join(','),
    employeeTypes: record.employeeTypes.map((type) => ({
      ...type,
      employeeTypeidTValue: typeName(type.employeeTypeid),
    })),
    employeeStocks: record.employeeStocks.map((row) => ({
      ...row,
      stockId_StockName: stocks(world).find((place) => place.id === Number(row.stockId))?.stockName ?? '',
    })),
  }
}

/** The kinds of work that a request asks for, and in which shops. */
function workAsked({ shopEmployeeType, typeId }: Request['input']) {
  const { shopId, typeId: inShop = typeId } = shopEmployeeType ?? {}
  const listed = Array.isArray(inShop) || inShop === undefined ? readList(inShop, 'typeId') : [inShop]
  return { shopIds: shopId && readList(shopId, 'shopId').map(Number), typeIds: listed.map(Number) }
}
/** An employee without a shop works in all of them. */
const worksThere = ({ shopIds, typeIds }: Employee, asked: ReturnType<typeof workAsked>) =>
  typeIds.some((id) => asked.typeIds.includes(id)) &&
  (!asked.shopIds || !shopIds.length || shopIds.some((id) => asked.shopIds.includes(id)))

/** The fields that everybody may see when choosing an employee. */
const choice = ({ id, employeeCode, employeeName }: Employee) => ({ id, employeeCode, employeeName })

export default service('everybody', {
  GetAll(request) {
    const { input, user, world } = request
    const maySee = finds(request, ['APP-BasicData'])
    const belongs =
      (field: 'shopIds' | 'stockIds' | 'typeIds') =>
      (employee: ReturnType<typeof employees>[number], wanted: unknown) =>
        [wanted].flat().some((id) => employee[field].includes(Number(id)))
    const matchingEmployees = fitting(employees(world), input, {
      employeeName: like('employeeName'),
      employeeCode: like('employeeCode'),
      mobile: like('mobile'),
      searchKey: like('employeeName', 'employeeCode'),
      ouId: among('ouId'),
      shopId: belongs('shopIds'),
      stockId: belongs('stockIds'),
      typeId: belongs('typeIds'),
    })
    const isAsked = ({ status }: Employee) =>
      ['', undefined, null, -1].includes(input.employeeStatus) || Number(status) === Number(input.employeeStatus)
    return pageOf(sorted(withStatus(matchingEmployees.filter(isAsked), input), input.sorting), input, (employee) =>
      maySee || employee.id === user.employeeId
        ? { ...wholeRecord(employee, { world }), typeId: employee.typeIds[0] }
        : choice(employee),
    )
  },
  /** Users who don't keep master data read only their own record. */
  Get(request) {
    const { input, user, world } = request
    if (Number(input.id) !== user.employeeId) mustHaveMenu(request, 'APP-BasicData')
    return wholeRecord(findRecord(staffKind, world, input.id), { world })
  },
  GetListForSelect({ input, world }) {
    const work = workAsked(input)
    const found = fitting(employees(world).filter(isOffered), input, {
      searchKey: like('employeeName', 'employeeCode'),
      ouId: among('ouId'),
    })
    const fit = found.filter((employee) => !work.typeIds.length || worksThere(employee, work))
    return paged(fit.map(choice), input)
  },
  ...recordCalls(staffKind),
  /** The employees with a kind of work in a shop. */
  GetAllListForSelect({ input, world }) {
    const work = workAsked(input)
    readList(input.ouId, 'ouId')
    const matchingEmployees = fitting(employees(world), input, {
      ouId: among('ouId'),
      searchKey: like('employeeName', 'employeeCode'),
      employeeName: like('employeeName'),
      employeeCode: like('employeeCode'),
    })
    const found = matchingEmployees.filter((employee) => isOffered(employee) && worksThere(employee, work))
    return found.map(choice)
  },
  /** The user's employee record, with the employee's shops and warehouses. */
  GetLoginUserEmployeeDto: ({ user, world }) => ({
    id: user.employeeId,
    employeeCode: `E${user.employeeId}`,
    employeeName: staffName(world, user),
    employeeShops: world.shops
      .filter(({ id }) => user.shopIds.includes(id))
      .map(({ id, shopName }, index) => ({ shopId: id, shopId_ShopName: shopName, isDefault: !index })),
    employeeStocks: stocks(world)
      .filter(({ id }) => worksFor({ user, world }, [id]))
      .map(({ id, stockName }) => ({ stockId: id, stockId_StockName: stockName })),
  }),
})

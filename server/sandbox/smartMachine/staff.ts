import { refuse, service, type Method } from '../service'

/** Only users who work with machines may send robots and move a house's goods. */
export const forStaff =
  (method: Method): Method =>
  (request) =>
    request.user.scopes?.includes(10) ? method(request) : refuse('没有房务的权限')
export const machineService = (methods: Record<string, Method>) =>
  service(
    ['APP-SmartVendingMachine'],
    Object.fromEntries(Object.entries(methods).map(([name, method]) => [name, forStaff(method)])),
  )

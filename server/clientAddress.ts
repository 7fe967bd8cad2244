import { BlockList, isIP } from 'node:net'

/** Whether an address is one of these, each an address or a network such as "10.0.0.0/8". */
function among(proxies: string[]) {
  const list = new BlockList()
  const kindOf = (address: string) => (isIP(address) === 6 ? 'ipv6' : 'ipv4')
  for (const proxy of proxies) {
    const [address, size] = proxy.split('/')
    if (size) list.addSubnet(address, Number(size), kindOf(address))
    else list.addAddress(address, kindOf(address))
  }
  return (address: string) => isIP(address) > 0 && list.check(address, kindOf(address))
}

/**
 * Tells whose request it is: the last address on its way that isn't a proxy of the installation. What the request itself
 * names as its way counts only as far as these proxies have written it, since anybody can send such a header.
 */
export function clientAddress(proxies: string[]) {
  const isProxy = among(proxies)
  return (connection: string, forwardedFor = '') => {
    const way = [...forwardedFor.split(','), connection]
      .map((address) => address.trim().replace(/^::ffff:/i, ''))
      .filter(isIP)
    return way.findLast((address) => !isProxy(address)) ?? way[0]
  }
}

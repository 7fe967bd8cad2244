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

/** Some proxies write a port after the address: "203.0.113.9:5555", "[2001:db8::1]:5555". */
const withoutPort = (address: string) =>
  address
    .trim()
    .replace(/^\[(.*)\](:\d+)?$/, '$1')
    .replace(/^(\d+(?:\.\d+){3}):\d+$/, '$1')
    .replace(/^::ffff:/i, '')

/**
 * Finds the user's address: the last one before the installation's own proxies. Earlier entries in the header are ignored,
 * since anybody can send them. If a proxy writes that it doesn't know the address, the proxy's own is used.
 */
export function clientAddress(proxies: string[]) {
  const isProxy = among(proxies)
  return (connection: string, forwardedFor = '') => {
    const way = [...forwardedFor.split(','), connection].map(withoutPort)
    const known = way.slice(way.findLastIndex((entry) => !isIP(entry)) + 1)
    return known.findLast((address) => !isProxy(address)) ?? known[0]
  }
}

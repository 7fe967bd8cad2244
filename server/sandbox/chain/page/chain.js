// The name of the page, and what it was given; tokens only so far that one sees that there is one.
const [path, query = ''] = (location.hash.slice(2) || location.search.slice(1).replace('&', '?')).split('?')
document.querySelector('#name').textContent = path
const list = document.querySelector('#given')
for (const [name, value] of new URLSearchParams(query)) {
  if (!value) continue
  const isSecret = /token/i.test(name)
  list.append(
    Object.assign(document.createElement('dt'), { textContent: name }),
    Object.assign(document.createElement('dd'), { textContent: isSecret ? '••••••' : value }),
  )
}

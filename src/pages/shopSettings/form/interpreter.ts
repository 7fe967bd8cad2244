/*
 * Runs the small scripts that come with a parameter's form. They come from a server, so the browser must never execute them: a
 * parser reads them, and this file interprets the part of the language that it knows, on the plain data it is given, for a limited
 * number of steps and a limited time. A script can't reach any function, object or name of the app, and an unknown construct ends it.
 */

// eslint-disable-next-line typescript/no-explicit-any -- the parser's tree is read node by node
type Node = { type: string } & Record<string, any>
type Value = unknown

/** How much a script may do. A real one needs a few dozen steps. */
const mostSteps = 20_000
/**
 * The time limit (ms) for scripts that take more than `freeSteps`. A step may compare long texts, and the screen stands still
 * meanwhile.
 */
const mostTime = 500
const freeSteps = 100
const longestText = 10_000
const longestList = 1000

class ScriptFault extends Error {}
const refuse = (what: string): never => {
  throw new ScriptFault(what)
}

/** Names and their values; an inner scope also sees the outer one. */
class Scope {
  private values = new Map<string, { value: Value; fixed: boolean }>()
  constructor(private around?: Scope) {}

  declare(name: string, value: Value, fixed = false) {
    this.values.set(name, { value, fixed })
  }
  private find(name: string): { value: Value; fixed: boolean } {
    return this.values.get(name) ?? this.around?.find(name) ?? refuse(`${name} is not there`)
  }
  get = (name: string) => this.find(name).value
  set(name: string, value: Value) {
    const found = this.find(name)
    if (found.fixed) refuse(`${name} can't be changed`)
    found.value = value
  }
}

/** A function defined by the script, not one of the browser. */
class Closure {
  constructor(
    readonly node: Node,
    readonly scope: Scope,
  ) {}
}

type End = { type: 'break' | 'continue' | 'return'; value?: Value } | undefined

const isRecord = (value: Value): value is Record<string, Value> => {
  if (!value || typeof value !== 'object' || value instanceof Closure) return false
  return Array.isArray(value) || [Object.prototype, null].includes(Object.getPrototypeOf(value))
}
const forbidden = ['__proto__', 'constructor', 'prototype']

const binary: Record<string, (one: never, other: never) => Value> = {
  /* eslint-disable eslint/eqeqeq -- as the script compares */
  '==': (one, other) => one == other,
  '!=': (one, other) => one != other,
  /* eslint-enable eslint/eqeqeq */
  '===': (one, other) => one === other,
  '!==': (one, other) => one !== other,
  '<': (one, other) => one < other,
  '<=': (one, other) => one <= other,
  '>': (one, other) => one > other,
  '>=': (one, other) => one >= other,
  '+': (one: never, other: never) => one + other,
  '-': (one, other) => one - other,
  '*': (one, other) => one * other,
  '/': (one, other) => one / other,
  '%': (one, other) => one % other,
  in: (one, other) => isRecord(other) && Object.hasOwn(other, one),
}
const unary: Record<string, (value: never) => Value> = {
  '!': (value) => !value,
  '-': (value) => -value,
  '+': (value) => +value,
  typeof: (value: Value) => (value instanceof Closure ? 'function' : typeof value),
  void: () => undefined,
}

/** Converting a list joins all its parts: lists of lists, each contained twice, would never end. */
function plain(value: Value) {
  if (Array.isArray(value) && value.some((entry) => entry && typeof entry === 'object'))
    refuse('a list of lists has no text')
  return value
}
/** Everything that remains in a form is copied and shown. */
function mustBeSmall(values: Value[]) {
  let left = 10 * mostSteps
  const count = (value: Value): void => {
    if (!left--) refuse('a record grows too large')
    if (value && typeof value === 'object') Object.values(value).forEach(count)
  }
  values.forEach(count)
}

/** The supported methods of texts and lists. */
const ofText = new Set([
  'includes',
  'indexOf',
  'startsWith',
  'endsWith',
  'slice',
  'substring',
  'trim',
  'split',
  'toUpperCase',
  'toLowerCase',
  'charAt',
  'toString',
])
const ofList = new Set([
  'includes',
  'indexOf',
  'slice',
  'join',
  'push',
  'pop',
  'shift',
  'unshift',
  'splice',
  'concat',
  'reverse',
])
const withClosure = new Set(['forEach', 'map', 'filter', 'find', 'findIndex', 'some', 'every'])

function bounded<T extends Value>(value: T): T {
  if (typeof value === 'string' && value.length > longestText) refuse('a text grows too long')
  if (Array.isArray(value) && value.length > longestList) refuse('a list grows too long')
  return value
}

function read(owner: Value, key: string): Value {
  if ((typeof owner === 'string' || Array.isArray(owner)) && key === 'length') return owner.length
  if (typeof owner === 'string') return /^\d+$/.test(key) ? owner[Number(key)] : undefined
  if (!isRecord(owner)) return owner === undefined || owner === null ? refuse(`${key} of nothing`) : undefined
  return Object.hasOwn(owner, key) ? owner[key] : undefined
}

function calculate(operator: string, left: Value, right: Value) {
  // Converting a record to a text would call a method of its own.
  if (
    operator !== '===' &&
    operator !== '!==' &&
    operator !== 'in' &&
    [left, right].some((value) => value instanceof Closure || (isRecord(value) && !Array.isArray(value)))
  ) {
    if (operator === '==') return left === right
    if (operator === '!=') return left !== right
    refuse('records have no value')
  }
  if (!['===', '!==', 'in'].includes(operator)) [left, right].forEach(plain)
  return bounded((binary[operator] ?? refuse(`${operator} is not for scripts`))(left as never, right as never))
}

/** Runs a parsed script over these names. `readOnly` are records that it may read and not change. */
export function runProgram(program: Node, names: Record<string, Value>, readOnly: ReadonlySet<object> = new Set()) {
  let steps = 0
  const started = performance.now()
  const step = () => {
    if (++steps > mostSteps) refuse('it does not end')
    if (steps > freeSteps && performance.now() - started > mostTime) refuse('it takes too long')
  }

  const keyOf = (node: Node, scope: Scope) => {
    const key = node.computed ? evaluate(node.property, scope) : node.property.name
    if (typeof key !== 'string' && typeof key !== 'number') refuse('no such field')
    return forbidden.includes(String(key)) ? refuse(`${String(key)} is not for scripts`) : String(key)
  }

  function write(target: Node, value: Value, scope: Scope) {
    if (target.type === 'Identifier') return scope.set(target.name, value)
    if (target.type !== 'MemberExpression') refuse(`${target.type} can't be written`)
    const owner = evaluate(target.object, scope)
    if (!isRecord(owner) || readOnly.has(owner)) return refuse('that can only be read')
    const key = keyOf(target, scope)
    if (Array.isArray(owner) && !(Number(key) >= 0 && Number(key) < longestList)) refuse('no place in a list')
    owner[key] = value
  }

  function run({ node, scope }: Closure, args: Value[]): Value {
    const callScope = new Scope(scope)
    for (const [index, parameter] of node.params.entries()) bind(parameter, args[index], callScope)
    return node.body.type === 'BlockStatement' ? execute(node.body, callScope)?.value : evaluate(node.body, callScope)
  }

  function call(node: Node, scope: Scope): Value {
    const evaluateArgs = () => list(node.arguments, scope)
    if (node.callee.type !== 'MemberExpression') {
      const callee = evaluate(node.callee, scope)
      return callee instanceof Closure ? run(callee, evaluateArgs()) : refuse('that is no function')
    }
    const owner = evaluate(node.callee.object, scope)
    if ((owner === undefined || owner === null) && (node.optional || node.callee.optional)) return undefined
    const name = keyOf(node.callee, scope)
    const argValues = evaluateArgs()
    if (typeof owner === 'string' && ofText.has(name))
      return bounded((owner as unknown as Record<string, (...args: Value[]) => Value>)[name](...argValues.map(plain)))
    if (typeof owner === 'number' && name === 'toString') return String(owner)
    if (Array.isArray(owner)) {
      const rows = owner as unknown as Record<string, (...args: Value[]) => Value>
      const [firstArg] = argValues
      if (name === 'join') [owner, ...argValues].forEach(plain)
      if (withClosure.has(name) && firstArg instanceof Closure)
        return rows[name]((row: Value, index: number) => run(firstArg, [row, index]))
      if (
        ofList.has(name) &&
        !(readOnly.has(owner) && !['includes', 'indexOf', 'slice', 'join', 'concat'].includes(name))
      ) {
        const answer = bounded(rows[name](...argValues))
        bounded(owner)
        return answer
      }
    }
    const fieldValue = isRecord(owner) ? read(owner, name) : undefined
    return fieldValue instanceof Closure ? run(fieldValue, argValues) : refuse(`${name} is not for scripts`)
  }

  const list = (nodes: (Node | null)[], scope: Scope) =>
    bounded(
      nodes.flatMap((node) => {
        if (!node) return [undefined]
        if (node.type !== 'SpreadElement') return [evaluate(node, scope)]
        const spread = evaluate(node.argument, scope)
        return Array.isArray(spread) ? (spread as Value[]) : refuse('only lists spread')
      }),
    )

  const expressions: Record<string, (node: Node, scope: Scope) => Value> = {
    Literal: (node) => (node.regex || node.bigint ? refuse('patterns are not for scripts') : node.value),
    Identifier: ({ name }, scope) => (name === 'undefined' ? undefined : scope.get(name)),
    TemplateLiteral: (node, scope) =>
      bounded(
        node.quasis
          .map(
            (part: Node, index: number) =>
              part.value.cooked +
              (index < node.expressions.length ? String(plain(evaluate(node.expressions[index], scope))) : ''),
          )
          .join(''),
      ),
    ArrayExpression: (node, scope) => list(node.elements, scope),
    ObjectExpression(node, scope) {
      const record: Record<string, Value> = {}
      for (const property of node.properties) {
        if (property.type === 'SpreadElement') {
          const spread = evaluate(property.argument, scope)
          if (isRecord(spread)) for (const key of Object.keys(spread)) record[key] = spread[key]
        } else if (property.kind !== 'init') refuse('no such field')
        else {
          const key = property.computed ? evaluate(property.key, scope) : (property.key.name ?? property.key.value)
          if (forbidden.includes(String(key))) refuse(`${String(key)} is not for scripts`)
          record[String(key)] = evaluate(property.value, scope)
        }
      }
      return record
    },
    MemberExpression(node, scope) {
      const owner = evaluate(node.object, scope)
      return (owner === undefined || owner === null) && node.optional ? undefined : read(owner, keyOf(node, scope))
    },
    ChainExpression: (node, scope) => evaluate(node.expression, scope),
    CallExpression: call,
    ArrowFunctionExpression: (node, scope) => new Closure(node, scope),
    FunctionExpression: (node, scope) => new Closure(node, scope),
    UnaryExpression: (node, scope) =>
      (unary[node.operator] ?? refuse(`${node.operator} is not for scripts`))(
        (['!', 'typeof', 'void'].includes(node.operator)
          ? evaluate(node.argument, scope)
          : plain(evaluate(node.argument, scope))) as never,
      ),
    BinaryExpression: (node, scope) =>
      calculate(node.operator, evaluate(node.left, scope), evaluate(node.right, scope)),
    LogicalExpression(node, scope) {
      const left = evaluate(node.left, scope)
      const isThere = node.operator === '??' ? left !== undefined && left !== null : !!left
      const isDone = node.operator === '&&' ? !isThere : isThere
      return isDone ? left : evaluate(node.right, scope)
    },
    ConditionalExpression: (node, scope) =>
      evaluate(evaluate(node.test, scope) ? node.consequent : node.alternate, scope),
    AssignmentExpression(node, scope) {
      const right = evaluate(node.right, scope)
      const value =
        node.operator === '=' ? right : calculate(node.operator.slice(0, -1), evaluate(node.left, scope), right)
      write(node.left, value, scope)
      return value
    },
    UpdateExpression(node, scope) {
      const before = Number(plain(evaluate(node.argument, scope)))
      const after = node.operator === '++' ? before + 1 : before - 1
      write(node.argument, after, scope)
      return node.prefix ? after : before
    },
    SequenceExpression: (node, scope) => node.expressions.map((one: Node) => evaluate(one, scope)).at(-1),
  }

  function evaluate(node: Node, scope: Scope): Value {
    step()
    return (expressions[node.type] ?? refuse(`${node.type} is not for scripts`))(node, scope)
  }

  function bind(target: Node, value: Value, scope: Scope, fixed = false) {
    if (target.type === 'AssignmentPattern')
      return bind(target.left, value === undefined ? evaluate(target.right, scope) : value, scope, fixed)
    if (target.type !== 'Identifier') refuse(`${target.type} is not for scripts`)
    scope.declare(target.name, value, fixed)
  }

  /** Runs the body of a loop until it ends; a `return` in it is passed on. */
  function loop(body: Node, scope: Scope, goesOn: () => boolean, next: () => void = () => {}): End {
    for (; goesOn(); next()) {
      step()
      const end = execute(body, new Scope(scope))
      if (end?.type === 'break') return undefined
      if (end?.type === 'return') return end
    }
  }

  function each(node: Node, scope: Scope, rows: Value[]): End {
    let place = 0
    const loopScope = new Scope(scope)
    const target = node.left.type === 'VariableDeclaration' ? node.left.declarations[0].id : node.left
    const bindRow = () => {
      if (place >= rows.length) return false
      if (node.left.type === 'VariableDeclaration') bind(target, rows[place], loopScope)
      else write(target, rows[place], loopScope)
      return true
    }
    return loop(node.body, loopScope, bindRow, () => void place++)
  }

  const statements: Record<string, (node: Node, scope: Scope) => End> = {
    ExpressionStatement: (node, scope) => void evaluate(node.expression, scope),
    EmptyStatement: () => undefined,
    VariableDeclaration(node, scope) {
      for (const { id, init } of node.declarations)
        bind(id, init ? evaluate(init, scope) : undefined, scope, node.kind === 'const')
      return undefined
    },
    FunctionDeclaration: (node, scope) => void scope.declare(node.id.name, new Closure(node, scope)),
    BlockStatement(node, scope) {
      const blockScope = new Scope(scope)
      for (const statement of node.body) {
        const end = execute(statement, blockScope)
        if (end) return end
      }
      return undefined
    },
    IfStatement(node, scope) {
      const branch = evaluate(node.test, scope) ? node.consequent : node.alternate
      return branch ? execute(branch, scope) : undefined
    },
    ReturnStatement: (node, scope) => ({
      type: 'return',
      value: node.argument ? evaluate(node.argument, scope) : undefined,
    }),
    BreakStatement: (node) => (node.label ? refuse('no labels') : { type: 'break' }),
    ContinueStatement: (node) => (node.label ? refuse('no labels') : { type: 'continue' }),
    WhileStatement: (node, scope) => loop(node.body, scope, () => !!evaluate(node.test, scope)),
    ForStatement(node, scope) {
      const loopScope = new Scope(scope)
      if (node.init) (node.init.type === 'VariableDeclaration' ? execute : evaluate)(node.init, loopScope)
      return loop(
        node.body,
        loopScope,
        () => !node.test || !!evaluate(node.test, loopScope),
        () => node.update && evaluate(node.update, loopScope),
      )
    },
    ForOfStatement(node, scope) {
      const rows = evaluate(node.right, scope)
      return Array.isArray(rows) ? each(node, scope, rows) : refuse('only lists are gone through')
    },
    ForInStatement(node, scope) {
      const record = evaluate(node.right, scope)
      return isRecord(record) ? each(node, scope, Object.keys(record)) : undefined
    },
  }

  function execute(node: Node, scope: Scope): End {
    step()
    return (statements[node.type] ?? refuse(`${node.type} is not for scripts`))(node, scope)
  }

  const scope = new Scope()
  for (const [name, value] of Object.entries(names)) scope.declare(name, value, true)
  const programScope = new Scope(scope)
  for (const statement of program.body) if (execute(statement, programScope)) break
  mustBeSmall(Object.values(names))
}

/** Parses a script. The parser is loaded with the first one. */
export async function parseScript(content: string) {
  const { parse } = await import('acorn')
  return parse(content, { ecmaVersion: 2020, allowReturnOutsideFunction: true }) as unknown as Node
}

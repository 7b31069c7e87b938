import { readdirSync, readFileSync } from 'node:fs'
import ts from 'typescript'
import { expect, it } from 'vitest'
import { scriptOf } from './scripts'

/** Loaders that write and look first whether something newer has begun. */
const GUARDED = {
  'app/gadget/mall/store.ts': 'kept newest',
  'app/gadget/veg_predict/TurnipPrices.vue': 'worker',
  'app/posts/channel/use-channel-list.ts': 'asked isRead newest next',
  'app/posts/resources/ZuChannelResource.vue': 'resourceCss.value',
}

/** These take a loader as their first argument, or as its `load`. */
const TAKES_LOADER = /^use(?:(?:View|Live)?Load|ViewForm|NumberedPage|\w*List)$/
const CHANGES = new Set(['push', 'unshift', 'pop', 'shift', 'splice', 'set', 'add', 'delete', 'clear'])

/** The variable that a path such as `form.value!.name` begins with. */
function rootOf(node: ts.Node): string | undefined {
  if (ts.isIdentifier(node)) return node.text
  const isPath =
    ts.isPropertyAccessExpression(node) ||
    ts.isElementAccessExpression(node) ||
    ts.isNonNullExpression(node) ||
    ts.isParenthesizedExpression(node) ||
    ts.isAsExpression(node)
  return isPath ? rootOf(node.expression) : undefined
}

/** What a piece of code writes into, without the pieces in it. */
function targetsOf(node: ts.Node): ts.Node[] {
  if (ts.isBinaryExpression(node)) {
    const { kind } = node.operatorToken
    if (kind < ts.SyntaxKind.FirstAssignment || kind > ts.SyntaxKind.LastAssignment) return []
    if (ts.isArrayLiteralExpression(node.left)) return [...node.left.elements]
    if (!ts.isObjectLiteralExpression(node.left)) return [node.left]
    return node.left.properties.filter(ts.isPropertyAssignment).map(({ initializer }) => initializer)
  }
  if (ts.isDeleteExpression(node)) return [node.expression]
  if (ts.isPostfixUnaryExpression(node)) return [node.operand]
  if (ts.isPrefixUnaryExpression(node)) return /^(?:\+\+|--)/.test(node.getText()) ? [node.operand] : []
  if (!ts.isCallExpression(node) || !ts.isPropertyAccessExpression(node.expression)) return []
  const { expression, name } = node.expression
  if (expression.getText() === 'Object' && name.text === 'assign') return node.arguments.slice(0, 1)
  return CHANGES.has(name.text) ? [expression] : []
}

/**
 * What the loaders of a script write into beside their own variables, themselves or through a function beside them. A
 * reply that comes late would write into what stands there by then.
 */
function outerWrites(script: string): string {
  const source = ts.createSourceFile('script.ts', script, ts.ScriptTarget.Latest, true)
  const functions = new Map<string, ts.Node>()
  const imported = new Set<string>()
  const loaders: ts.Node[] = []
  function gather(node: ts.Node) {
    if (ts.isImportSpecifier(node)) imported.add(node.name.text)
    if (ts.isFunctionDeclaration(node) && node.name) functions.set(node.name.text, node)
    if (ts.isVariableDeclaration(node) && node.initializer && ts.isArrowFunction(node.initializer))
      functions.set(node.name.getText(), node.initializer)
    if (ts.isCallExpression(node) && TAKES_LOADER.test(node.expression.getText())) {
      const given = node.arguments.slice(0, 1)
      const named = given.filter(ts.isObjectLiteralExpression).flatMap(({ properties }) => [...properties])
      loaders.push(...given, ...named.filter(({ name }) => name?.getText() === 'load'))
    }
    node.forEachChild(gather)
  }
  gather(source)

  const found = new Set<string>()
  const checked = new Set<ts.Node>()
  function check(loader: ts.Node) {
    if (checked.has(loader)) return
    checked.add(loader)
    const own = new Set<string>()
    const declare = (node: ts.Node) => {
      const isNew = ts.isVariableDeclaration(node) || ts.isParameter(node) || ts.isBindingElement(node)
      if (isNew) own.add(node.name.getText())
      node.forEachChild(declare)
    }
    const follow = (node: ts.Node) => {
      const beside = ts.isIdentifier(node) && !own.has(node.text) && functions.get(node.text)
      if (beside) check(beside)
    }
    const visit = (node: ts.Node) => {
      for (const target of targetsOf(node)) {
        const root = rootOf(target)
        // A method of an imported object says by its name what it does.
        const isOuter = root && !own.has(root) && !(ts.isCallExpression(node) && imported.has(root))
        if (isOuter) found.add(target.getText())
      }
      if (ts.isCallExpression(node)) follow(node.expression)
      node.forEachChild(visit)
    }
    declare(loader)
    follow(loader)
    if (!ts.isObjectLiteralExpression(loader)) visit(loader)
  }
  loaders.forEach(check)
  return [...found].sort().join(' ')
}

/** Most sources load nothing, and needn't be read closely. */
const writesIn = (file: string) =>
  /use\w*(?:Load|Form|Page|List)\b/.test(readFileSync(file, 'utf8')) ? outerWrites(scriptOf(file)) : ''

it.each([
  ['useLoad(async () => { const one = await get(); one.name = 1; return one })', ''],
  ['useLoad(async () => { form.value = await get() }, (one) => (form.value = one))', 'form.value'],
  [
    'useViewLoad(load); async function load() { fill(await get()) }; const fill = (a) => rows.push(a)',
    'rows',
  ],
  ['useChannelList({ load: async () => Object.assign(form, await get()), onLoaded: () => n++ })', 'form'],
  ["import { storage } from './a'; useCursorList(() => { storage.set('a', 1); [a.value] = b })", 'a.value'],
])('tells a loader that writes from one that does not: %s', (script, writes) => {
  expect(outerWrites(script)).toBe(writes)
})

it('lets loaders write nothing', () => {
  const files = (readdirSync('app', { recursive: true }) as string[])
    .map((file) => `app/${file.replaceAll('\\', '/')}`)
    .filter((file) => /\.(?:ts|vue)$/.test(file) && !file.endsWith('.test.ts'))
  const found = files.map((file) => [file, writesIn(file)]).filter(([, writes]) => writes)
  expect(Object.fromEntries(found)).toEqual(GUARDED)
})

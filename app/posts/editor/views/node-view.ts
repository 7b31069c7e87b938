import type { Editor } from '@tiptap/core'
import type { Node } from '@tiptap/pm/model'
import type { NodeViewConstructor } from '@tiptap/pm/view'
import { h, render, shallowReactive, type Component } from 'vue'

export interface NodeViewProps {
  editor: Editor
  node: Node
  isSelected: boolean
  /** Where the node stands now. */
  getPos: () => number
}

/** Draws a node as a whole with a component, which also changes what the node holds. */
export const drawnWith =
  (component: Component, editor: Editor): NodeViewConstructor =>
  (node, _view, getPos) => {
    const dom = document.createElement('div')
    const props = shallowReactive<NodeViewProps>({ editor, node, isSelected: false, getPos: () => getPos()! })
    render(h({ render: () => h(component, props) }), dom)
    return {
      dom,
      update(changed) {
        if (changed.type !== props.node.type) return false
        props.node = changed
        return true
      },
      selectNode: () => void (props.isSelected = true),
      deselectNode: () => void (props.isSelected = false),
      // Fields and buttons inside a node have their keys and clicks to themselves.
      stopEvent: ({ target }) => target instanceof Element && target.closest('textarea, button') !== null,
      ignoreMutation: () => true,
      destroy: () => render(null, dom),
    }
  }

/** Deletes a node; the caret stays where it was. */
export function removeNode({ editor, node, getPos }: NodeViewProps): void {
  const position = getPos()
  editor.view.dispatch(editor.state.tr.delete(position, position + node.nodeSize))
}

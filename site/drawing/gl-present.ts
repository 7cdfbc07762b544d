/** Shows the game's canvas through a WebGL layer that applies the gamma ramp, so that no frame has to be read back. */

/** One triangle that covers the whole view. */
const VERTEX_SHADER = `#version 300 es
void main() {
  gl_Position = vec4(gl_VertexID == 1 ? 3.0 : -1.0, gl_VertexID == 2 ? 3.0 : -1.0, 0.0, 1.0);
}`;

/** Takes each pixel and each table entry by its place, without any mixing: the result is exact. */
const FRAGMENT_SHADER = `#version 300 es
precision highp float;
precision highp sampler2D;
uniform sampler2D frame;
uniform sampler2D ramp;
uniform float height;
uniform int rampOn;
out vec4 colour;
float brightened(float channel) {
  return texelFetch(ramp, ivec2(int(channel * 255.0 + 0.5), 0), 0).r;
}
void main() {
  vec3 pixel = texelFetch(frame, ivec2(int(gl_FragCoord.x), int(height - gl_FragCoord.y)), 0).rgb;
  if (rampOn != 0) pixel = vec3(brightened(pixel.r), brightened(pixel.g), brightened(pixel.b));
  colour = vec4(pixel, 1.0);
}`;

const FRAME_UNIT = 0;
const RAMP_UNIT = 1;

/** The layer lies right behind the canvas in the page and is laid out like it. Null where there is no WebGL2. */
export function createGlPresenter(canvas: HTMLCanvasElement, ramp: Uint8Array) {
  const layer = canvas.ownerDocument.createElement("canvas");
  const gl = layer.getContext("webgl2", { alpha: false, antialias: false, depth: false, stencil: false });
  if (!gl) return null;
  const program = linkProgram(gl);
  if (!program) return null;

  gl.useProgram(program);
  gl.bindVertexArray(gl.createVertexArray());
  const uniform = (name: string) => gl.getUniformLocation(program, name);
  const [height, rampOn] = [uniform("height"), uniform("rampOn")];
  gl.uniform1i(uniform("frame"), FRAME_UNIT);
  gl.uniform1i(uniform("ramp"), RAMP_UNIT);
  gl.pixelStorei(gl.UNPACK_COLORSPACE_CONVERSION_WEBGL, gl.NONE);
  // The canvas is opaque, so this changes no pixel and spares the browser a pass over them.
  gl.pixelStorei(gl.UNPACK_PREMULTIPLY_ALPHA_WEBGL, true);

  gl.activeTexture(gl.TEXTURE0 + RAMP_UNIT);
  bindTexture(gl);
  gl.texImage2D(gl.TEXTURE_2D, 0, gl.R8, ramp.length, 1, 0, gl.RED, gl.UNSIGNED_BYTE, ramp);
  gl.activeTexture(gl.TEXTURE0 + FRAME_UNIT);

  let frame: WebGLTexture | null = null;
  let lost = false;

  /** A texture of fixed size is quicker to fill, and is made anew when the canvas changes. */
  const fitCanvas = () => {
    if (frame && layer.width === canvas.width && layer.height === canvas.height) return;
    layer.width = canvas.width;
    layer.height = canvas.height;
    gl.deleteTexture(frame);
    frame = bindTexture(gl);
    gl.texStorage2D(gl.TEXTURE_2D, 1, gl.RGBA8, canvas.width, canvas.height);
    gl.viewport(0, 0, canvas.width, canvas.height);
    gl.uniform1f(height, canvas.height);
  };

  layer.addEventListener("webglcontextlost", () => {
    lost = true;
    layer.remove();
    canvas.style.opacity = "";
  });
  Object.assign(layer.style, {
    position: "absolute",
    left: "0",
    top: "0",
    pointerEvents: "none",
    visibility: "hidden",
  });
  canvas.after(layer);

  return {
    /** False once the WebGL context is lost: the 2D canvas is then shown again. */
    get ok() {
      return !lost;
    },
    context: gl,
    layer,
    /** Shows what the canvas holds now, brightened or as it is; returns whether it could. */
    present(ramped: boolean): boolean {
      if (lost) return false;
      fitCanvas();
      gl.texSubImage2D(gl.TEXTURE_2D, 0, 0, 0, gl.RGBA, gl.UNSIGNED_BYTE, canvas);
      gl.uniform1i(rampOn, ramped ? 1 : 0);
      gl.drawArrays(gl.TRIANGLES, 0, 3);
      const { imageRendering } = canvas.style;
      if (layer.style.imageRendering !== imageRendering) layer.style.imageRendering = imageRendering;
      if (canvas.style.opacity !== "0") {
        layer.style.visibility = "visible";
        // It stays where it is, for the pointer and the keys.
        canvas.style.opacity = "0";
      }
      return true;
    },
  };
}

function linkProgram(gl: WebGL2RenderingContext): WebGLProgram | null {
  const program = gl.createProgram();
  for (const [kind, source] of [
    [gl.VERTEX_SHADER, VERTEX_SHADER],
    [gl.FRAGMENT_SHADER, FRAGMENT_SHADER],
  ] as const) {
    const shader = gl.createShader(kind);
    if (!shader) return null;
    gl.shaderSource(shader, source);
    gl.compileShader(shader);
    gl.attachShader(program, shader);
  }
  gl.linkProgram(program);
  return gl.getProgramParameter(program, gl.LINK_STATUS) ? program : null;
}

function bindTexture(gl: WebGL2RenderingContext): WebGLTexture {
  const texture = gl.createTexture();
  gl.bindTexture(gl.TEXTURE_2D, texture);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, gl.NEAREST);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MAG_FILTER, gl.NEAREST);
  return texture;
}
